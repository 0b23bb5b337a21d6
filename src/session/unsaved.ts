import { onBeforeUnmount, watch } from 'vue'
import { onPageEvent } from '@/core/onPageEvent'
import { forgetDraft, keepDraft, takeDraft, type Draft } from './keptDraft'
import { signedInPerson } from './onOtherPerson'
import { useAuthkitStore } from './sign-in/authkitStore'

/**
 * Stores unsaved input so that it can be restored when the user reopens the form: phones discard
 * background pages, and the server may end the session. Never pass a password.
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
  // Synchronous, because the end of a session also resets the stores.
  watch(signedInPerson, () => hasSessionEnded() && keep(), { flush: 'sync' })
  onBeforeUnmount(() => {
    // Discard the draft when the user navigates away or signs out.
    if (!hasSessionEnded()) forgetDraft(draft)
  })
}

/** Returns the signed-in user's stored input and removes it from storage. */
export function takeUnsaved(draft: Draft): unknown {
  const text = takeDraft(draft)
  return text && fromText(text)
}

/**
 * Returns the user's stored input for this page, if any. From then on, the result of `read` is
 * stored as with `keepUnsaved`.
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

/** Whether the server ended the session, so that the user will return to their page. */
export function hasSessionEnded() {
  return useAuthkitStore().hasSessionEnded
}

const DATE = '$date'

/** Serialises a value, including its dates, in the format that `takeUnsaved` reads. */
export function toText(value: unknown) {
  return JSON.stringify(withoutDates(value))
}

/** Replaces dates with markers. The copy also loses a record's `toJSON`, which omits fields. */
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
