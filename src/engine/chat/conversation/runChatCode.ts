import type { ChatContext } from '@/core/records/chat'
import { refusingChatBridge } from '@/scripts/workers/chatBridge'
import { runWorkerScript } from '@/scripts/workers/runWorkerScript'

/**
 * Runs code that administrators have written into a chat. It sees the conversation as it is now, and
 * can open no other chat. Ends with the signal.
 */
export function runChatCode(code: string, chat: ChatContext, signal: AbortSignal) {
  const { chatid, instanceid } = chat
  const context = { chatid, instanceid, contextObj: chat }
  return runWorkerScript({ code, values: { context }, chat: refusingChatBridge, signal })
}
