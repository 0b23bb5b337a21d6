import type { ChatStep } from '../conversation/useChat'

/** What every summary of the table in `answers.ts` is given. */
export interface AnswerProps {
  step: ChatStep
  /** What was answered, as the widget has sent it. */
  value: unknown
  /** The newest answer stands open, with details; earlier ones take one line. */
  isLatest: boolean
}
