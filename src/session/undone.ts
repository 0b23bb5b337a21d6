import { watch } from 'vue'
import type { OpenChange } from '@/core/host'
import { keepDraft, takeDraft } from './keptDraft'
import { signedInPerson } from './onOtherPerson'
import { useAuthkitStore } from './sign-in/authkitStore'

/** The running actions, each with the key of its failure message. */
const running = new Set<{ failed: string | null }>()

/**
 * Runs a user's action. If the server ends the session before it finishes, the text with the key
 * `failed` is shown after the next sign-in. Pass null if the page reports that itself.
 */
export async function tellingIfUndone<Result>(failed: string | null, work: () => Promise<Result>) {
  const entry = { failed }
  running.add(entry)
  try {
    return await work()
  } finally {
    running.delete(entry)
  }
}

/**
 * Looks up the outcome of a change whose response was lost; undefined if the lookup fails. If the
 * session ends meanwhile, the change is reported as unknown rather than failed.
 */
export async function lookUpOutcome<Found>(read: () => Promise<Found>) {
  try {
    return await tellingIfUndone('mobile.saving.unknown', read)
  } catch (error) {
    console.warn(error)
    return undefined
  }
}

/**
 * When the server ends the session during an action, stores the key of the message to show to the
 * same user later. Returns a function that reads and removes that key.
 */
export function useUndone() {
  const authkit = useAuthkitStore()
  watch(
    signedInPerson,
    (_, person) => {
      const failed = authkit.hasSessionEnded && person && undoneText(authkit.openChange)
      if (failed) keepDraft(person, failed, 'undone')
    },
    // Synchronous, so that it runs before the cancelled requests reject.
    { flush: 'sync' },
  )
  return () => takeDraft('undone')
}

function undoneText(change?: OpenChange) {
  const newest = [...running].at(-1)
  if (newest ? !newest.failed : !change) return undefined
  if (change === 'unanswered') return 'mobile.saving.unknown'
  return newest?.failed ?? 'mobile.reservation.error'
}
