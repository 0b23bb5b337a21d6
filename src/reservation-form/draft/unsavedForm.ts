import type { PageData } from '@/core/navigation'
import {
  toTrackedReservation,
  type ReservationOccurrence,
} from '@/core/records/reservations/reservation'
import type { FormObject } from '@/forms/managed/FormObject'
import { keepUnsaved, takeUnsaved } from '@/session/unsaved'

/** Keeps what stands in the form for the next time that the page opens without being given anything. */
export function keepUnsavedForm(read: () => PageData) {
  keepUnsaved('draft', read)
}

/** The changes of a form, with the record that they count from: the form may have read a newer one. */
export function unsavedDraft(
  given: ReservationOccurrence,
  draft?: FormObject<ReservationOccurrence>,
): PageData {
  return { reservation: given.id && draft ? draft.original : given, changes: draft?.changes }
}

/** What the same person had in the form; only once. */
export function takeUnsavedForm(): PageData {
  const kept = (takeUnsaved('draft') ?? {}) as PageData
  const { reservation, changes, lastSearchInfo, formId } = kept
  if (!reservation) return {}
  const changed = toTrackedReservation({ ...reservation, ...changes })
  return {
    reservation: toTrackedReservation(reservation),
    changes: Object.fromEntries(
      Object.keys(changes ?? {}).map((name) => [name, Reflect.get(changed, name)]),
    ),
    formId,
    lastSearchInfo: lastSearchInfo && {
      ...lastSearchInfo,
      // Somebody else may have taken them meanwhile.
      locations: lastSearchInfo.locations.map((row) => ({ ...row, available: false })),
    },
  }
}
