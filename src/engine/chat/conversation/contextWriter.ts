import { setChatContext } from '@/core/endpoints/chats'
import type { StoredChat } from '@/core/records/chat'
import { isAnswerLost } from '@/core/server/transport'
import { forgetDraft, keepDraft, takeDraft } from '@/session/keptDraft'
import { signedInPerson } from '@/session/onOtherPerson'

const DRAFT = 'chat-draft'

/** Between one try and the next, in milliseconds. */
const PAUSES = [1000, 3000, 10_000, 30_000]

/**
 * Keeps a conversation on the server. One write goes after the other, and only the newest counts. It
 * goes on when the chat is closed, since what isn't written is lost.
 */
export function contextWriter(onWritten: () => void, onTrouble: (hasTrouble: boolean) => void) {
  let next: StoredChat | undefined
  let isWriting = false

  async function work() {
    isWriting = true
    let failures = 0
    while (next) {
      const chat = next
      next = undefined
      try {
        await setChatContext(chat)
        failures = 0
        onTrouble(false)
        if (next) continue
        forgetDraft(DRAFT)
        onWritten()
      } catch (error) {
        console.warn('The conversation could not be kept', error)
        onTrouble(true)
        // What the server has refused it would refuse again.
        if (!isAnswerLost(error)) {
          forgetDraft(DRAFT)
          continue
        }
        await new Promise((resolve) => setTimeout(resolve, PAUSES[failures++] ?? 60_000))
        next ??= chat
      }
    }
    isWriting = false
  }

  return (chat: StoredChat) => {
    next = chat
    // A reload in the middle would bring back the former answers.
    keepDraft(signedInPerson(), JSON.stringify(chat), DRAFT)
    if (!isWriting) void work()
  }
}

/** What was said in a conversation and had not reached the server when the page was left. */
export function takeUnwritten(instanceId: string): StoredChat | undefined {
  const text = takeDraft(DRAFT)
  const chat = text ? (JSON.parse(text) as StoredChat) : undefined
  return chat?.instanceid === instanceId ? chat : undefined
}
