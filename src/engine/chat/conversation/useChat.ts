import { inject, type InjectionKey } from 'vue'
import type { ChatContext, ChatStepMeta } from '@/core/records/chat'

export interface ChatStep {
  key: string
  meta: ChatStepMeta
}

/** The open conversation, provided to all components in it. Destructuring loses reactivity. */
export interface Chat {
  readonly context: ChatContext
  /** The steps up to the current one, in the chart's order. */
  readonly steps: readonly ChatStep[]
  readonly currentStep: string
  isAnswered: (step: ChatStep) => boolean
  /** Answers a step. Ignored unless it is the current one. */
  answer: (step: ChatStep, value: unknown) => void
  /** Sends FAIL to the chart, which stores the error. */
  fail: (step: ChatStep, error: unknown) => void
  /** Whether the step's stored error came from an option that already shows it, with Retry. */
  hasOptionFailed: (step: ChatStep) => boolean
  /** Sends FORCE_SKIP, for a step that has nothing to offer. */
  skip: (step: ChatStep) => void
  /** Goes back to a step, clearing its answer and all later ones. */
  rewind: (step: string) => void
  /** False while booking, and for steps up to a saved reservation: it would be booked twice. */
  canRewind: (step: ChatStep) => boolean
  /**
   * The user has answered something in this window, and no later question was skipped with an answer
   * from an earlier visit. A link or a reload alone must not book.
   */
  readonly hasAnswered: boolean
  /** Blocks rewinding while the reservation is being saved. */
  setBooking: (isRunning: boolean) => void
  /** Handles an event that a chart's option names, such as "CLOSE_CHAT". */
  sendEvent: (name: string, data?: unknown) => void
  /** The results of the step's option scripts, by `optionDataKey`. */
  optionData: (step: ChatStep) => Record<string, unknown>
  setOptionData: (step: ChatStep, key: string, data: unknown) => void
  /** The date range that was answered; empty if there is none yet. */
  dateRange: (step: ChatStep) => { startDate?: Date; endDate?: Date; interval?: number }
  /** The chart has a step that saves a reservation. */
  readonly isForBooking: boolean
  close: () => void
}

export const chatKey: InjectionKey<Chat> = Symbol('chat')

export function useChat() {
  const chat = inject(chatKey)
  if (!chat) throw new Error('There is no chat around this')
  return chat
}
