import { signedInPerson } from './onOtherPerson'

/**
 * What can be kept: the reservation form, what was entered on another page, a move on the scheduler,
 * what else wasn't done, bookings without an answer, answers to a chat that aren't on the server yet,
 * and the plan of desks as far as the server has told it.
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

/** Keeps a text in this tab, through reloads and a new sign-in, for nobody but the person. */
export function keepDraft(person: string, text: string, draft: Draft = 'draft') {
  try {
    sessionStorage.setItem(draft, JSON.stringify({ person, text }))
  } catch (error) {
    // Nothing is lost as long as the page stays.
    console.warn(error)
  }
}

/** What the person who is signed in has kept; only once. */
export function takeDraft(draft: Draft = 'draft'): string | undefined {
  forgetOthersDraft()
  const kept = sessionStorage.getItem(draft)
  forgetDraft(draft)
  return kept ? JSON.parse(kept).text : undefined
}

/** Before anybody else can look for it. */
export function forgetOthersDraft() {
  for (const draft of drafts) {
    const kept = sessionStorage.getItem(draft)
    if (kept && JSON.parse(kept).person !== signedInPerson()) forgetDraft(draft)
  }
}

export function forgetDraft(draft: Draft = 'draft') {
  sessionStorage.removeItem(draft)
}
