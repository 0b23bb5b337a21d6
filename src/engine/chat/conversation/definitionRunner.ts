import { assign, createMachine, interpret, send, type StateValue } from 'xstate4'
import type {
  ChatChart,
  ChatChartState,
  ChatContext,
  ChatStepMeta,
  ContextEntry,
} from '@/core/records/chat'
import { bucketOf, contextValue } from './contextEntries'

export interface ChatEvent {
  type: string
  value?: unknown
  dataType?: string
  /** Of the step that is answered: where the value goes. */
  meta?: ChatStepMeta
  /** What came from the server or the suggestions. */
  data?: Partial<ChatContext>
}

interface Hooks {
  /** After each event, also one that has changed nothing. */
  onChange: (step: string, context: ChatContext) => void
  onSync: (context: ChatContext) => void
  onFastForwardEnd: () => void
  onEnd: () => void
  /** The chart names a guard that isn't there, for example. It stays where it was. */
  onError: (error: unknown) => void
  checkFeedback: () => Promise<{ feedback_required: boolean }>
  isSuggesting: () => boolean
}

/** How long people may read a text before the chat goes on, in milliseconds. */
const READING_TIME = 1000

/**
 * Runs the chart that administrators have written for a chat. Such charts are made for XState 4, which
 * is used here alone. Hand in plain data: the library copies and compares it.
 *
 * Throws when the chart leads to a step that isn't there.
 */
export function runDefinition(definition: ChatChart, context: ChatContext, hooks: Hooks) {
  const chart = nameReaders(definition)
  let step = ''
  let readers: { step: string; timer: ReturnType<typeof setTimeout> }[] = []
  /** A "sendNext" that no step's entry names. It is about the step where its transition ends. */
  let isReaderDue = false
  /** Steps that were reached with such a "sendNext". They need it again after going back. */
  const reachedWithReader = new Set<string>()
  /** Gone back to and not answered anew: the answer that it has kept must not lead on. */
  let heldStep = ''
  let service = start(context)

  function machineOf(from: ChatChart, given: ChatContext) {
    return createMachine<ChatContext, ChatEvent>(from as object, {
      actions: {
        setContext: assign((now, event) =>
          withEntry(now, event.meta, 'contextProperty', entryOf(event)),
        ),
        setError: assign((now, { meta, dataType, value }) =>
          withEntry(now, meta, 'errorProperty', { dataType, value }),
        ),
        resetError: assign((now, { meta, dataType }) =>
          withEntry(now, meta, 'errorProperty', { dataType, value: null }),
        ),
        setFullContext: assign((now, { data }) => ({
          chat_answers: { ...now.chat_answers, ...data?.chat_answers },
          chat_feedback: { ...now.chat_feedback, ...data?.chat_feedback },
          result: { ...now.result, ...data?.result },
        })),
        setFeedbackRequired: assign((_, { data }) => ({
          feedback_required: data?.feedback_required ?? null,
        })),
        sendSkip: send('SKIP'),
        sendNext(_now, _event, { action }) {
          if (typeof action.step === 'string') goOnAfterReading(action.step)
          else isReaderDue = true
        },
        syncContext: (now) => hooks.onSync(now),
        endFastForward: () => hooks.onFastForwardEnd(),
        endChat: () => hooks.onEnd(),
      },
      guards: {
        hasContextSet: (now, _event, { state }) => {
          if (topOf(state.value) === heldStep) return false
          const metas = state.configuration.map(({ meta }) => meta as ChatStepMeta | undefined)
          const meta = metas.find((each) => each?.contextProperty)
          return !!meta && !!contextValue(now, meta)
        },
        isSuggesting: () => hooks.isSuggesting(),
        isFeedbackRequired: (now, { data }) => !!(data?.feedback_required ?? now.feedback_required),
        isConfirmed: (_, { value }) => !!value,
      },
      services: { checkFeedback: () => hooks.checkFeedback() },
    }).withContext(given)
  }

  function start(given: ChatContext, from?: ChatChart) {
    const machine = machineOf(chart, given)
    // The delays of the chart itself have nobody else to tell of what goes wrong.
    const clock = {
      setTimeout: (act: () => void, delay: number) => setTimeout(() => attempt(act), delay),
      // Browsers refuse it as a method of something else.
      clearTimeout: (timer: number) => clearTimeout(timer),
    }
    const started = interpret(machine, { clock, devTools: false })
    started.onTransition((state) => {
      const former = step
      step = topOf(state.value)
      if (step !== heldStep) heldStep = ''
      if (isReaderDue) {
        isReaderDue = false
        if (step !== former) reachedWithReader.add(step)
        goOnAfterReading(step)
      }
      // A text that was left meanwhile must not answer the next question.
      readers = readers.filter((reader) => {
        if (reader.step !== step) clearTimeout(reader.timer)
        return reader.step === step
      })
      hooks.onChange(step, state.context)
    })
    return started.start(from && machineOf(from, given).initialState)
  }

  function goOnAfterReading(from: string) {
    const timer = setTimeout(() => {
      sendEvent({ type: 'NEXT', meta: chart.states[from]?.meta })
    }, READING_TIME)
    readers.push({ step: from, timer })
  }

  function attempt(act: () => void) {
    try {
      act()
    } catch (error) {
      isReaderDue = false
      hooks.onError(error)
    }
  }

  function sendEvent(event: ChatEvent) {
    if (event.type === 'NEXT' || event.type === 'SUGGEST') heldStep = ''
    // A chat that has come to its end hears nothing any more.
    if (!service.getSnapshot().done) attempt(() => service.send(event))
  }

  function stop() {
    for (const { timer } of readers) clearTimeout(timer)
    readers = []
    service.stop()
  }

  /**
   * Goes on from a step as if it had just been reached: its delays and services run again, but an
   * answer that it has kept doesn't lead on, and of its entry actions only "sendNext" is repeated.
   */
  function resume(at: string, given: ChatContext) {
    const state = chart.states[at]
    if (!state) return
    stop()
    const entry = [state.entry].flat().filter((action) => isReader(action))
    heldStep = at
    isReaderDue = reachedWithReader.has(at)
    service = start(given, {
      ...chart,
      entry: undefined,
      initial: at,
      states: { ...chart.states, [at]: { ...state, entry } },
    })
  }

  return { send: sendEvent, resume, stop }
}

function topOf(value: StateValue) {
  return typeof value === 'string' ? value : (Object.keys(value)[0] ?? '')
}

function isReader(action: unknown) {
  return (action as { type?: string } | undefined)?.type === 'sendNext'
}

/** Has each "sendNext" among a step's entry actions know that step. */
function nameReaders(chart: ChatChart): ChatChart {
  const name = (state: ChatChartState, step: string): ChatChartState => ({
    ...state,
    ...(state.entry !== undefined && {
      entry: [state.entry]
        .flat()
        .map((action) =>
          action === 'sendNext' || isReader(action) ? { type: 'sendNext', step } : action,
        ),
    }),
    ...(state.states && {
      states: Object.fromEntries(
        Object.entries(state.states).map(([key, inner]) => [key, name(inner, step)]),
      ),
    }),
  })
  const states = Object.entries(chart.states).map(([key, state]) => [key, name(state, key)])
  return { ...chart, states: Object.fromEntries(states) }
}

function entryOf({ meta, dataType, value }: ChatEvent): ContextEntry {
  return { dataType: dataType ?? meta?.dataType, value }
}

function withEntry(
  context: ChatContext,
  meta: ChatStepMeta | undefined,
  place: 'contextProperty' | 'errorProperty',
  entry: ContextEntry,
): Partial<ChatContext> {
  const property = meta?.[place]
  if (!property) return {}
  const bucket = bucketOf(meta)
  return { [bucket]: { ...context[bucket], [property]: entry } }
}
