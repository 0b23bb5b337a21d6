import { signedInPerson } from './onOtherPerson'

/**
 * The storage keys, in order: the reservation form, input on other pages, a move in the scheduler,
 * the message about an interrupted action, bookings without a response, unsaved chat answers, and
 * the desk plan as received so far.
 */
const drafts = [
  'draft',
  'entries',
  'move',
  'undone',
  'bookings',
  'chat-draft',
  'desk-plan',
] as const
export type Draft = (typeof drafts)[number]

/** Stores a text in this tab for the given user only. It survives reloads and a new sign-in. */
export function keepDraft(person: string, text: string, draft: Draft = 'draft') {
  try {
    sessionStorage.setItem(draft, JSON.stringify({ person, text }))
  } catch (error) {
    // Only the backup failed: the data is still there until the page unloads.
    console.warn(error)
  }
}

/** Returns the signed-in user's draft and removes it from storage. */
export function takeDraft(draft: Draft = 'draft'): string | undefined {
  forgetOthersDraft()
  const kept = sessionStorage.getItem(draft)
  forgetDraft(draft)
  return kept ? JSON.parse(kept).text : undefined
}

/** Whether the next sign-in brings back something that the user has entered. */
export function isInputKept() {
  const input: Draft[] = ['draft', 'entries', 'chat-draft']
  return input.some((draft) => sessionStorage.getItem(draft))
}

/** Removes all drafts that don't belong to the signed-in user, before they can be read. */
export function forgetOthersDraft() {
  for (const draft of drafts) {
    const kept = sessionStorage.getItem(draft)
    if (kept && JSON.parse(kept).person !== signedInPerson()) forgetDraft(draft)
  }
}

export function forgetDraft(draft: Draft = 'draft') {
  sessionStorage.removeItem(draft)
}
