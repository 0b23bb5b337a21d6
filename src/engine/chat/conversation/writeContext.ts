import { setChatContext } from '@/core/endpoints/chats'
import type { StoredChat } from '@/core/records/chat'
import { isAnswerLost, isLoginRequired } from '@/core/server/transport'
import { forgetDraft, keepDraft, takeDraft } from '@/session/keptDraft'
import { signedInPerson } from '@/session/onOtherPerson'

const DRAFT = 'chat-draft'

/** Between one try and the next, in milliseconds. */
const PAUSES = [1000, 3000, 10_000, 30_000]

interface Listener {
  onWritten: () => void
  /** `late` is tried again, `refused` only with the next answer. */
  onTrouble: (trouble: 'late' | 'refused') => void
}

interface Work {
  next?: StoredChat
  /** Of the window that is open; a conversation may be closed and opened again. */
  listener: Listener
  /** Ends a pause between two tries. */
  wake?: () => void
}

/** What is being written, by person and conversation. */
const works = new Map<string, Work>()

/**
 * Keeps a conversation on the server. One write goes after the other, and only the newest counts. It
 * goes on when the chat is closed, since what isn't written is lost.
 */
export function writeContext(chat: StoredChat, listener: Listener) {
  const person = signedInPerson()
  // A reload in the middle would bring back the former answers.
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
  // Nobody else may write it: it then waits for the person as a draft.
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
      // What the server has refused it would refuse again.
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

/** What was said in a conversation and had not reached the server when the page was left. */
export function takeUnwritten(instanceId: string): StoredChat | undefined {
  const text = takeDraft(DRAFT)
  const chat = text ? (JSON.parse(text) as StoredChat) : undefined
  return chat?.instanceid === instanceId ? chat : undefined
}
