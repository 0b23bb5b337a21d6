import { setChatContext } from '@/core/endpoints/chats'
import type { StoredChat } from '@/core/records/chat'
import { isAnswerLost, isLoginRequired } from '@/core/server/transport'
import { forgetDraft, keepDraft, takeDraft } from '@/session/keptDraft'
import { signedInPerson } from '@/session/onOtherPerson'

const DRAFT = 'chat-draft'

/** Retry delays in milliseconds. */
const PAUSES = [1000, 3000, 10_000, 30_000]

interface Listener {
  onWritten: () => void
  /** `late` is retried automatically, `refused` only with the next answer. */
  onTrouble: (trouble: 'late' | 'refused') => void
}

interface Work {
  next?: StoredChat
  /** Replaced by each call, since the chat may have been closed and reopened. */
  listener: Listener
  /** Cuts the retry delay short. */
  wake?: () => void
}

/** Running saves, by user and instance id. */
const works = new Map<string, Work>()

/**
 * Saves a conversation's context, one request at a time and only the newest pending version. It
 * keeps retrying after the chat is closed.
 */
export function writeContext(chat: StoredChat, listener: Listener) {
  const person = signedInPerson()
  // Keep a local draft, or a reload during the save would lose these answers.
  keepDraft(person, JSON.stringify(chat), DRAFT)
  const key = `${person} ${chat.instanceid}`
  const running = works.get(key)
  if (running) {
    Object.assign(running, { next: chat, listener })
    return running.wake?.()
  }
  const begun: Work = { next: chat, listener }
  works.set(key, begun)
  void work(begun, person).finally(() => works.delete(key))
}

async function work(own: Work, person: string) {
  let failures = 0
  // Stop if the user changes. The draft remains for their next sign-in.
  while (own.next && signedInPerson() === person) {
    const chat = own.next
    own.next = undefined
    try {
      await setChatContext(chat)
      failures = 0
      if (own.next) continue
      if (works.size === 1) forgetDraft(DRAFT)
      own.listener.onWritten()
    } catch (error) {
      console.warn('The conversation could not be kept', error)
      // Don't retry a refusal.
      if (!isAnswerLost(error) && !isLoginRequired(error)) {
        if (works.size === 1 && !own.next) forgetDraft(DRAFT)
        own.listener.onTrouble('refused')
        continue
      }
      own.listener.onTrouble('late')
      await new Promise<void>((resolve) => {
        own.wake = resolve
        setTimeout(resolve, PAUSES[failures++] ?? 60_000)
      })
      own.next ??= chat
    }
  }
}

/** The local draft of a conversation whose last save didn't finish before a reload. */
export function takeUnwritten(instanceId: string): StoredChat | undefined {
  const text = takeDraft(DRAFT)
  const chat = text ? (JSON.parse(text) as StoredChat) : undefined
  return chat?.instanceid === instanceId ? chat : undefined
}
