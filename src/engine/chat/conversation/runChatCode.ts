import type { ChatContext } from '@/core/records/chat'
import { refusingChatBridge } from '@/scripts/workers/chatBridge'
import { runWorkerScript } from '@/scripts/workers/runWorkerScript'

/**
 * Runs an administrator's script in a worker, with a snapshot of the chat's context. The script
 * can't open another chat. `signal` aborts it.
 */
export function runChatCode(code: string, chat: ChatContext, signal: AbortSignal) {
  const { chatid, instanceid } = chat
  const context = { chatid, instanceid, contextObj: chat }
  return runWorkerScript({ code, values: { context }, chat: refusingChatBridge, signal })
}
