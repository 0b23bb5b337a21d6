import type { ReservationOccurrence } from '@/core/records/reservations/reservation'

type Sortable = Pick<
  ReservationOccurrence,
  'id' | 'startdate' | 'enddate' | 'utcstartdate' | 'utcenddate'
>

/** Ids are strings, mostly numeric: sort 9 before 10. */
const byNumber = new Intl.Collator(undefined, { numeric: true })

/**
 * Sorts in place: by start, then end, then id. Uses the UTC times where known, since wall-clock
 * times repeat an hour when summer time ends.
 */
export function sortReservations<T extends Sortable>(reservations: T[]): T[] {
  return reservations.sort(
    (a, b) =>
      (a.utcstartdate ?? a.startdate).getTime() - (b.utcstartdate ?? b.startdate).getTime() ||
      (a.utcenddate ?? a.enddate).getTime() - (b.utcenddate ?? b.enddate).getTime() ||
      byNumber.compare(a.id, b.id),
  )
}
