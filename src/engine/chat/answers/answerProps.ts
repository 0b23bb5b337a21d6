import type { ChatStep } from '../conversation/useChat'

/** The props of every component in `answers.ts`. */
export interface AnswerProps {
  step: ChatStep
  /** The value that the widget emitted. */
  value: unknown
  /** The latest answer is shown with details; earlier ones take one line. */
  isLatest: boolean
}
