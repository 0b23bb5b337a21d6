import type { ChatOption } from '@/core/records/chat'
import type { ChatStep } from '../conversation/useChat'

/**
 * What every widget of the table in `widgets.ts` is given. It answers its step by
 * `emit('answer', value)`; whatever else it needs stands in `useChat()`.
 */
export interface WidgetProps {
  step: ChatStep
  option: ChatOption
  /** What the option's code has found; only for widgets that have code. */
  data?: unknown
}
