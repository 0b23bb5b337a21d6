import { signedInPerson } from './onOtherPerson'

const DRAFT = 'draft'

/** Keeps a text in this tab, through reloads and a new sign-in, for nobody but the person. */
export function keepDraft(person: string, text: string) {
  try {
    sessionStorage.setItem(DRAFT, JSON.stringify({ person, text }))
  } catch (error) {
    // Nothing is lost as long as the page stays.
    console.warn(error)
  }
}

/** What the person who is signed in has kept; only once. */
export function takeDraft(): string | undefined {
  forgetOthersDraft()
  const draft = sessionStorage.getItem(DRAFT)
  forgetDraft()
  return draft ? JSON.parse(draft).text : undefined
}

/** Before anybody else can look for it. */
export function forgetOthersDraft() {
  const draft = sessionStorage.getItem(DRAFT)
  if (draft && JSON.parse(draft).person !== signedInPerson()) forgetDraft()
}

export function forgetDraft() {
  sessionStorage.removeItem(DRAFT)
}
