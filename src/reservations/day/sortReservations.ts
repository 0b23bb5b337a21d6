import type { ReservationOccurrence } from '@/core/records/reservations/reservation'

type Sortable = Pick<
  ReservationOccurrence,
  'id' | 'startdate' | 'enddate' | 'utcstartdate' | 'utcenddate'
>

/** Ids are texts, mostly of digits: 9 stands before 10. */
const byNumber = new Intl.Collator(undefined, { numeric: true })

/**
 * Sorts the list itself: by start, then end, then id. True instants count where they are known, since
 * clocks show one hour twice when summer time ends.
 */
export function sortReservations<T extends Sortable>(reservations: T[]): T[] {
  return reservations.sort(
    (a, b) =>
      (a.utcstartdate ?? a.startdate).getTime() - (b.utcstartdate ?? b.startdate).getTime() ||
      (a.utcenddate ?? a.enddate).getTime() - (b.utcenddate ?? b.enddate).getTime() ||
      byNumber.compare(a.id, b.id),
  )
}
