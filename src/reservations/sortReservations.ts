import type { ReservationOccurrence } from '@/core/records/reservation'

/** Ids are texts, mostly of digits: 9 stands before 10. */
const byNumber = new Intl.Collator(undefined, { numeric: true })

/** Sorts the list itself: by start, then end, then id. */
export function sortReservations<
  T extends Pick<ReservationOccurrence, 'id' | 'startdate' | 'enddate'>,
>(reservations: T[]): T[] {
  return reservations.sort(
    (a, b) =>
      a.startdate.getTime() - b.startdate.getTime() ||
      a.enddate.getTime() - b.enddate.getTime() ||
      byNumber.compare(a.id, b.id),
  )
}
