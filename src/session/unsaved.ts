import { onBeforeUnmount, watch } from 'vue'
import { onPageEvent } from '@/core/onPageEvent'
import { forgetDraft, keepDraft, takeDraft, type Draft } from './keptDraft'
import { signedInPerson } from './onOtherPerson'
import { useAuthkitStore } from './sign-in/authkitStore'

/**
 * Keeps what somebody has entered for the next time that they open the same: phones drop pages in the
 * background, and the server may end the session. Never hand in a password.
 */
export function keepUnsaved(draft: Draft, read: () => object | undefined) {
  const person = signedInPerson()
  function keep() {
    const entered = read()
    if (entered) keepDraft(person, toText(entered), draft)
    else forgetDraft(draft)
  }
  function keepOwn() {
    if (signedInPerson() === person) keep()
  }
  onPageEvent(window, 'pagehide', keepOwn)
  onPageEvent(document, 'visibilitychange', () => {
    if (document.hidden) keepOwn()
  })
  // At once: the end of a session also empties the stores.
  watch(signedInPerson, () => hasSessionEnded() && keep(), { flush: 'sync' })
  onBeforeUnmount(() => {
    // Whoever leaves otherwise, or signs out, isn't brought back to it.
    if (!hasSessionEnded()) forgetDraft(draft)
  })
}

/** What the same person had entered; only once. */
export function takeUnsaved(draft: Draft): unknown {
  const text = takeDraft(draft)
  return text && fromText(text)
}

/**
 * What the same person had entered on this page, if anything. From now on it is kept anew, by what
 * `read` answers.
 */
export function useUnsavedEntries<Entries extends object>(read: () => Entries | undefined) {
  const page = location.hash
  const kept = takeUnsaved('entries') as { page: string; entries: Entries } | undefined
  keepUnsaved('entries', () => {
    const entries = read()
    return entries && { page, entries }
  })
  return kept?.page === page ? kept.entries : undefined
}

/** The server has ended it, and the person will come back to their page. */
export function hasSessionEnded() {
  return useAuthkitStore().hasSessionEnded
}

const DATE = '$date'

/** For `takeUnsaved`. */
export function toText(value: unknown) {
  return JSON.stringify(withoutDates(value))
}

/** Records also leave their `toJSON` behind, which drops some of their fields. */
function withoutDates(value: unknown): unknown {
  if (value instanceof Date) return { [DATE]: value.getTime() }
  if (Array.isArray(value)) return value.map(withoutDates)
  if (typeof value !== 'object' || !value) return value
  return Object.fromEntries(
    Object.entries(value).map(([name, entry]) => [name, withoutDates(entry)]),
  )
}

function fromText(text: string): unknown {
  return JSON.parse(text, (_name, value) =>
    value && typeof value === 'object' && DATE in value ? new Date(value[DATE] ?? NaN) : value,
  )
}
