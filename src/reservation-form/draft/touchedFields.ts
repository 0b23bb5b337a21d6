import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import type { FormObject } from '@/forms/managed/FormObject'

/** The fields of a draft that the person has changed. Rules write into it without a patch. */
export function touchedFields(draft?: FormObject<ReservationOccurrence>) {
  if (!draft) return []
  const patched = new Set(draft.transforms.flatMap((patch) => Object.keys(patch)))
  return Object.keys(draft.changes).filter((field) => patched.has(field))
}
