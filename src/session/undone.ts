import { watch } from 'vue'
import type { OpenChange } from '@/core/host'
import { keepDraft, takeDraft } from './keptDraft'
import { signedInPerson } from './onOtherPerson'
import { useAuthkitStore } from './sign-in/authkitStore'

/** For each thing that is being done: the key of the text that says it wasn't. */
const running = new Set<{ failed: string | null }>()

/**
 * Does what a person has asked for. If the server ends their login first, they read the text `failed`
 * after the next sign-in. Null where the page tells them itself.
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
 * Reads what became of a change whose answer got lost; nothing when that fails. A login that ends
 * meanwhile leaves it unknown, not undone.
 */
export async function lookUpOutcome<Found>(read: () => Promise<Found>) {
  try {
    return await tellingIfUndone('mobile.saving.unknown', read)
  } catch (error) {
    console.warn(error)
    return undefined
  }
}

/** Keeps what an ended login has left undone, for the same person. Returns a function that takes it. */
export function useUndone() {
  const authkit = useAuthkitStore()
  watch(
    signedInPerson,
    (_, person) => {
      const failed = authkit.hasSessionEnded && person && undoneText(authkit.openChange)
      if (failed) keepDraft(person, failed, 'undone')
    },
    // Before the cancelled requests reject.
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
