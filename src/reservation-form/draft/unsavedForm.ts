import type { PageData } from '@/core/navigation'
import {
  toTrackedReservation,
  type ReservationOccurrence,
} from '@/core/records/reservations/reservation'
import type { FormObject } from '@/forms/managed/FormObject'
import { keepUnsaved, takeUnsaved } from '@/session/unsaved'

/** Stores the form's content, to restore it when the page next opens without a reservation. */
export function keepUnsavedForm(read: () => PageData) {
  keepUnsaved('draft', read)
}

/**
 * A form's changes and their base record. After a merge that is newer than `given`, and after a save
 * whose answer was lost it has an id, without which the form would book again.
 */
export function unsavedDraft(
  given: ReservationOccurrence,
  draft?: FormObject<ReservationOccurrence>,
): PageData {
  return { reservation: draft?.original.id ? draft.original : given, changes: draft?.changes }
}

/** Returns the user's stored form content and removes it from storage. */
export function takeUnsavedForm(): PageData {
  const kept = (takeUnsaved('draft') ?? {}) as PageData
  const { reservation, changes, lastSearchInfo, formId, openedAt } = kept
  if (!reservation) return {}
  const changed = toTrackedReservation({ ...reservation, ...changes })
  return {
    reservation: toTrackedReservation(reservation),
    changes: Object.fromEntries(
      Object.keys(changes ?? {}).map((name) => [name, Reflect.get(changed, name)]),
    ),
    formId,
    openedAt,
    lastSearchInfo: lastSearchInfo && {
      ...lastSearchInfo,
      // Somebody else may have taken them meanwhile.
      locations: lastSearchInfo.locations.map((row) => ({ ...row, available: false })),
    },
  }
}
