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
  /** The answered step's meta, which says where the value is stored. */
  meta?: ChatStepMeta
  /** The result of a service, or the answers that come with a best match. */
  data?: Partial<ChatContext>
}

interface Hooks {
  /** Called after every event, even if the state is unchanged. */
  onChange: (step: string, context: ChatContext) => void
  onSync: (context: ChatContext) => void
  onFastForwardEnd: () => void
  onEnd: () => void
  /** The chart threw, for example over an unknown guard. Its state is unchanged. */
  onError: (error: unknown) => void
  checkFeedback: () => Promise<{ feedback_required: boolean }>
  isSuggesting: () => boolean
}

/** The delay of "sendNext", in milliseconds. */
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
  /** A transition ran "sendNext". Its timer starts once the target step is known. */
  let isReaderDue = false
  /** Steps that were entered by such a transition. A rewind to one restarts the timer. */
  const reachedWithReader = new Set<string>()
  /** The step that was rewound to. `hasContextSet` ignores its preserved answer. */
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
    // A custom clock, so that errors in delayed transitions reach `onError`.
    const clock = {
      setTimeout: (act: () => void, delay: number) => setTimeout(() => attempt(act), delay),
      // Wrapped: called as a method of `clock`, it throws "Illegal invocation".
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
      // Cancel the timers of steps that were left, or their NEXT would answer the next question.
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
    // Don't send events to a chart in its final state.
    if (!service.getSnapshot().done) attempt(() => service.send(event))
  }

  function stop() {
    for (const { timer } of readers) clearTimeout(timer)
    readers = []
    service.stop()
  }

  /**
   * Restarts the chart at a step. Its delays and services run again, but a preserved answer doesn't
   * skip it, and of its entry actions only "sendNext" is repeated.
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

/** Tags each "sendNext" entry action with the key of its top-level step. */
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
