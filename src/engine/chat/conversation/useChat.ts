import { inject, type InjectionKey } from 'vue'
import type { ChatContext, ChatStepMeta } from '@/core/records/chat'

export interface ChatStep {
  key: string
  meta: ChatStepMeta
}

/** The conversation that is open, for whatever stands in it. Its members change: read them with a dot. */
export interface Chat {
  readonly context: ChatContext
  /** Those reached so far, in their order. */
  readonly steps: readonly ChatStep[]
  readonly currentStep: string
  isAnswered: (step: ChatStep) => boolean
  /** Answers a step. One that has passed takes no answer any more. */
  answer: (step: ChatStep, value: unknown) => void
  /** Tells the chat that something went wrong at a step. */
  fail: (step: ChatStep, error: unknown) => void
  /** Whether the step's stored error is that of one of its options, which shows it with a way on. */
  hasOptionFailed: (step: ChatStep) => boolean
  /** Passes over a step that has nothing to offer. */
  skip: (step: ChatStep) => void
  /** Goes back to a step: its answer and all later ones are forgotten. */
  rewind: (step: string) => void
  /** False for what a reservation was made from: it would be made again. */
  canRewind: (step: ChatStep) => boolean
  /** The person has answered something in this window: a link or a reload alone books nothing. */
  readonly hasAnswered: boolean
  /** Nobody can go back meanwhile: what was chosen is being booked. */
  setBooking: (isRunning: boolean) => void
  /** Does what definitions ask for by name, such as "CLOSE_CHAT". */
  sendEvent: (name: string, data?: unknown) => void
  /** What the code of a step's options has found, by their `optionDataKey`. */
  optionData: (step: ChatStep) => Record<string, unknown>
  setOptionData: (step: ChatStep, key: string, data: unknown) => void
  /** The days that the chat is about, as far as it knows them. */
  dateRange: (step: ChatStep) => { startDate?: Date; endDate?: Date; interval?: number }
  close: () => void
}

export const chatKey: InjectionKey<Chat> = Symbol('chat')

export function useChat() {
  const chat = inject(chatKey)
  if (!chat) throw new Error('There is no chat around this')
  return chat
}
