import type { ChatOption } from '@/core/records/chat'
import type { ChatStep } from '../conversation/useChat'

/**
 * The props of every component in `widgets.ts`. A widget answers its step with `emit('answer',
 * value)`, and gets anything else from `useChat()`.
 */
export interface WidgetProps {
  step: ChatStep
  option: ChatOption
  /** The result of the option's script, if it has one. */
  data?: unknown
}
