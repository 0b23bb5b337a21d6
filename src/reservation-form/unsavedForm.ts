import type { PageData } from '@/core/navigation'
import type { ReservationOccurrence } from '@/core/records/reservation'
import { signedInPerson } from '@/session/onOtherPerson'

type FormData = PageData & { changes?: Partial<ReservationOccurrence> }

let kept: { person: string; data: FormData } | undefined

/** Says what to keep of a form in case the server ends the session meanwhile. */
export function keepUnsavedForm(data: () => FormData) {
  const person = signedInPerson()
  return () => {
    // Whoever leaves the form otherwise is still signed in.
    if (!signedInPerson()) kept = { person, data: data() }
  }
}

/** What the same person had in the form when their session ended; only once. */
export function takeUnsavedForm(): FormData {
  const { person, data } = kept ?? {}
  kept = undefined
  return data && person === signedInPerson() ? data : {}
}
