import { useMachine } from '@xstate/vue'
import { differenceInCalendarDays } from 'date-fns'
import { computed, onUnmounted, provide, reactive, ref, shallowRef, watch } from 'vue'
import { checkChatFeedback, getChatContext } from '@/core/endpoints/chats'
import { onPageEvent } from '@/core/onPageEvent'
import type { ChatChart, ChatContext, ChatStepMeta, ChatSuggestion } from '@/core/records/chat'
import { isSame } from '@/core/records/recordCopy'
import { readServerDay } from '../../serverDay'
import { useBestMatch } from '../reservations/useBestMatch'
import {
  bucketOf,
  contextBefore,
  contextEntry,
  contextError,
  contextValue,
  givenIn,
  startingContext,
} from './contextEntries'
import { takeUnwritten, writeContext } from './writeContext'
import { runDefinition, type ChatEvent } from './definitionRunner'
import { loadMachine } from './loadMachine'
import { chatKey, type Chat, type ChatStep } from './useChat'

interface Given {
  chatId: string
  /** Null for a new conversation. */
  instanceId: string | null
  /** Called when the server has assigned an instance id. */
  onBegin: (instanceId: string) => void
  /** Other answers were given in another tab or on another device. */
  onMovedOn: () => void
  /** The chart asks to be loaded and run anew. */
  onRestart: () => void
  close: () => void
}

const answeringActions = ['userInput', 'reservationConfirmation']

/** Loads a chat, runs its chart and saves its answers. Descendants reach it through `useChat`. */
export function useConversation(given: Given) {
  const { chatId, instanceId, onBegin, onMovedOn, onRestart, close } = given
  const load = useMachine(loadMachine, { input: { chatId, instanceId } })

  const chart = shallowRef<ChatChart>({ states: {} })
  const context = shallowRef<ChatContext>(startingContext(chart.value, {}))
  const currentStep = ref('')
  const isSaving = ref(false)
  /** Why the last answers aren't on the server. */
  const trouble = ref<'late' | 'refused'>()
  const mayEscape = ref(true)
  /** A reservation is being made from the answers. */
  const isBooking = ref(false)
  /** Index of the step that the user last answered in this window; Infinity after taking a match. */
  let answeredAt: number | undefined
  /** The context at opening. A new answer replaces its entry, so identical entries are old ones. */
  let opened = context.value
  /** The step at which the chart threw an error. */
  const stuckStep = ref('')
  /** Rewind count per step. It is part of the Vue key, so a rewind remounts the step. */
  const visits = reactive<Record<string, number>>({})
  const optionData = reactive<Record<string, Record<string, unknown>>>({})
  /** `feedback_required` per step, restored on rewind. */
  const feedbackAt = new Map<string, boolean | null>()
  /** The last script error of the current step or its options. */
  const currentFailure = shallowRef<unknown>()
  let runner: ReturnType<typeof runDefinition> | undefined

  /** Fast-forwarding to a best match, until the chart ends it or the user answers or rewinds. */
  const isSuggesting = ref(false)
  const isMatchStopped = ref(false)
  const bestMatch = useBestMatch((data) => {
    isSuggesting.value = true
    runner?.send({ type: 'SUGGEST', data })
    passAnswered()
  })

  function onWritten() {
    isSaving.value = false
    trouble.value = undefined
    findMatch()
  }

  function findMatch() {
    const { bestMatchPath } = chart.value.meta ?? {}
    if (bestMatchPath && !isMatchOver.value && !isClosed)
      void bestMatch.find(context.value.instanceid, bestMatchPath)
  }

  function onTrouble(reason: 'late' | 'refused') {
    trouble.value = reason
    isSaving.value = reason === 'late'
  }

  function sync(now: ChatContext) {
    const { chat_answers, chat_feedback, result, related_reservation, instanceid } = now
    isSaving.value = true
    bestMatch.forget()
    const written = {
      chat_answers,
      chat_feedback,
      result,
      related_reservation,
      chatid: load.snapshot.value.context.loaded?.chatId ?? chatId,
      instanceid,
    }
    // Through JSON, as the server will return it: script results may contain dates.
    onServer = JSON.parse(JSON.stringify(written))
    writeContext(written, { onWritten, onTrouble })
  }

  /** The context that this window last loaded or sent. */
  let onServer: Partial<ChatContext> | undefined

  /** Detects answers given in another tab, which this one would overwrite or book again. */
  async function lookForNews() {
    const known = onServer
    if (!known || document.hidden || isSaving.value || trouble.value || isBooking.value) return
    const now = await getChatContext(context.value.instanceid).catch(console.warn)
    if (now && known === onServer && !isClosed && !isSame(givenIn(now), givenIn(known))) onMovedOn()
  }
  onPageEvent(document, 'visibilitychange', lookForNews)
  onPageEvent(window, 'focus', lookForNews)

  const keys = computed(() => Object.keys(chart.value.states))
  const steps = computed((): ChatStep[] => {
    const current = keys.value.indexOf(currentStep.value)
    return keys.value
      .slice(0, current + 1)
      .map((key) => ({ key, meta: chart.value.states[key]?.meta ?? {} }))
      .filter(({ meta }) => !isFeedback(meta) || context.value.feedback_required)
  })

  function isAnswered({ key, meta }: ChatStep) {
    if (!answeringActions.includes(meta.actionType ?? '')) return false
    const value = contextValue(context.value, meta)
    // A reopened chat stops at a "no" or 0, which has to be given again.
    if (key === currentStep.value && (meta.preserveOnRewind || !value)) return false
    return value != null
  }

  /** Whether the step is a question that was answered in an earlier visit. */
  function hasOldAnswer(key: string) {
    const meta = chart.value.states[key]?.meta ?? {}
    const entry = contextEntry(context.value, meta)
    return isQuestion(meta) && entry?.value != null && entry === contextEntry(opened, meta)
  }

  /** The last step whose reservation is made. A reopened chat may not have reached it yet. */
  const bookedStep = computed(() =>
    Object.values(chart.value.states).findLastIndex(
      ({ meta = {} }) => isBookingStep(meta) && isReservation(contextValue(context.value, meta)),
    ),
  )

  /** No best match is offered once a place is chosen or booked: it would replace that place. */
  const isMatchOver = computed(
    () =>
      isMatchStopped.value ||
      !!context.value.chat_answers.confirm?.value ||
      bookedStep.value >= 0 ||
      isReservation(context.value.result.reservation?.value) ||
      steps.value.some(
        (step) => step.meta.dataType === 'reservationSuggestion' && isAnswered(step),
      ),
  )

  watch(
    () => load.snapshot.value.value,
    (state) => {
      const { loaded, stored } = load.snapshot.value.context
      if (state === 'readingContext' && loaded && loaded.instanceId !== instanceId)
        onBegin(loaded.instanceId)
      if (state === 'loaded' && loaded && stored) begin(loaded.chart, loaded.instanceId, stored)
    },
    { flush: 'sync', immediate: true },
  )
  let isClosed = false
  onUnmounted(() => {
    isClosed = true
    runner?.stop()
  })

  function begin(loaded: ChatChart, instanceid: string, stored: Partial<ChatContext>) {
    chart.value = loaded
    onServer = stored
    const unwritten = takeUnwritten(instanceid)
    const first = {
      ...startingContext(loaded, { ...stored, ...unwritten }),
      chatid: chatId,
      instanceid,
    }
    context.value = opened = first
    if (unwritten) sync(first)
    try {
      runner = runDefinition(loaded, first, {
        onChange(step, now) {
          if (step !== currentStep.value) currentFailure.value = undefined
          feedbackAt.set(step, now.feedback_required)
          currentStep.value = step
          context.value = now
          stuckStep.value = ''
        },
        onSync: sync,
        onFastForwardEnd: () => (isSuggesting.value = false),
        onEnd: () => {},
        onError(error) {
          console.error(error)
          stuckStep.value = currentStep.value
        },
        checkFeedback: () => checkChatFeedback(instanceid),
        isSuggesting: () => isSuggesting.value,
      })
      passAnswered()
    } catch (failure) {
      console.error(failure)
      load.send({ type: 'BROKEN', failure: {} })
    }
  }

  /** Sends SKIP until the chart stops at an unanswered step: after loading, or taking a match. */
  function passAnswered() {
    const tried = new Set<string>()
    while (!tried.has(currentStep.value)) {
      tried.add(currentStep.value)
      runner?.send({ type: 'SKIP', meta: chart.value.states[currentStep.value]?.meta })
    }
  }

  function answer(step: ChatStep, value: unknown) {
    if (isQuestion(step.meta)) {
      answeredAt = keys.value.indexOf(step.key)
      if (step.key === currentStep.value) isSuggesting.value = false
    }
    send(step, { type: 'NEXT', value })
  }

  function fail(step: ChatStep, error: unknown) {
    if (step.key === currentStep.value) currentFailure.value = error
    send(step, { type: 'FAIL', value: error, dataType: 'error' })
  }

  function send(step: ChatStep, event: ChatEvent) {
    // A late answer, or the second press of a double tap, would answer the next question.
    if (step.key === currentStep.value) runner?.send({ ...event, meta: step.meta })
  }

  function rewind(step: string) {
    if (isBooking.value) return
    if (!keys.value.slice(0, keys.value.indexOf(currentStep.value) + 1).includes(step)) return
    for (const key of keys.value.slice(keys.value.indexOf(step))) {
      visits[key] = (visits[key] ?? 0) + 1
      delete optionData[key]
    }
    isSuggesting.value = false
    const before = contextBefore(chart.value, context.value, step)
    const feedbackRequired = feedbackAt.get(step)
    if (feedbackRequired !== undefined) before.feedback_required = feedbackRequired
    runner?.resume(step, before)
    sync(before)
  }

  const events: Record<string, (data?: unknown) => void> = {
    CLOSE_CHAT: close,
    CLOSE: close,
    RETRY: () => load.send({ type: 'RETRY' }),
    RESTART: () => isBooking.value || onRestart(),
    SYNC_CONTEXT: () => sync(context.value),
    FETCH_SUGGESTIONS: findMatch,
    END_FASTFORWARD: () => (isSuggesting.value = false),
    SUGGESTION_REWIND: () => (isSuggesting.value = false),
    STOP_SUGGESTING: () => (isMatchStopped.value = true),
    DISABLE: () => (mayEscape.value = false),
    ENABLE: () => (mayEscape.value = true),
  }

  const chat: Chat = {
    get context() {
      return context.value
    },
    get steps() {
      return steps.value
    },
    get currentStep() {
      return currentStep.value
    },
    isAnswered,
    get hasAnswered() {
      if (answeredAt === undefined) return false
      const passed = keys.value.slice(answeredAt + 1, keys.value.indexOf(currentStep.value))
      return !passed.some(hasOldAnswer)
    },
    answer,
    fail,
    hasOptionFailed: ({ key, meta }) =>
      key === currentStep.value &&
      !!currentFailure.value &&
      currentFailure.value === contextError(context.value, meta),
    skip: (step) => send(step, { type: 'FORCE_SKIP' }),
    rewind,
    canRewind: (step) => !isBooking.value && keys.value.indexOf(step.key) > bookedStep.value,
    setBooking: (isRunning) => (isBooking.value = isRunning),
    sendEvent: (name, data) => events[name]?.(data),
    optionData: ({ key }) => optionData[key] ?? {},
    setOptionData({ key }, name, data) {
      optionData[key] = { ...optionData[key], [name]: data }
    },
    dateRange({ meta }) {
      const { value } = context.value[bucketOf(meta)][meta.dateRangeProperty ?? 'dateRange'] ?? {}
      const { startDate, endDate } = (value ?? {}) as { startDate?: unknown; endDate?: unknown }
      // A single day may stand alone.
      const start = readServerDay(startDate ?? value)
      if (!start) return {}
      const end = readServerDay(endDate) ?? start
      return { startDate: start, endDate: end, interval: differenceInCalendarDays(end, start) }
    },
    get isForBooking() {
      return Object.values(chart.value.states).some(({ meta }) => meta && isBookingStep(meta))
    },
    close,
  }
  provide(chatKey, chat)

  return {
    chat,
    load,
    visits,
    stuckStep,
    trouble,
    mayEscape,
    isSuggesting,
    /** The best match so far. Taking it skips the remaining questions. */
    match: computed(() => (isMatchOver.value ? undefined : bestMatch.match.value)),
    hasMatchFailed: bestMatch.hasFailed,
    takeMatch(match: ChatSuggestion) {
      answeredAt = Infinity
      void bestMatch.take(context.value.instanceid, match)
    },
    /** Sends SKIP, so that the chart can leave a step that is already answered. */
    trySkip: (step: ChatStep) => send(step, { type: 'SKIP' }),
    isBusy: computed(
      () =>
        isSaving.value ||
        isBooking.value ||
        bestMatch.isBusy.value ||
        load.snapshot.value.hasTag('loading'),
    ),
  }
}

/** Code steps and the confirmation answer automatically, which doesn't count as user input. */
function isQuestion({ options }: ChatStepMeta) {
  return !!options?.some(({ widget }) => widget !== 'reservationConfirmation')
}

/** A reservation id alone isn't enough: other steps may hold an existing reservation. */
function isBookingStep(meta: ChatStepMeta) {
  return (
    meta.actionType === 'reservationConfirmation' ||
    !!meta.options?.some(({ widget }) => widget === 'reservationConfirmation') ||
    (meta.contextBucket === 'result' && meta.contextProperty === 'reservation')
  )
}

function isReservation(value: unknown) {
  return !!(value as { reservationid?: unknown } | null | undefined)?.reservationid
}

function isFeedback(meta: ChatStepMeta) {
  return !!meta.isFeedback || meta.contextBucket === 'chat_feedback'
}
