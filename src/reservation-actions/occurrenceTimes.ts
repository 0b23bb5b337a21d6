import type { ReservationOccurrence } from '@/core/records/reservations/reservation'

export function endOf({ utcenddate, enddate }: ReservationOccurrence): Date {
  return utcenddate ?? enddate
}

/** Same times and places. Compares wall clocks, since rules change those and not the instants. */
export function hasSameSlot(a: ReservationOccurrence, b: ReservationOccurrence) {
  const slotOf = ({ startdate, enddate, locations }: ReservationOccurrence) =>
    [startdate.getTime(), enddate.getTime(), ...locations.map(Number).toSorted()].join()
  return slotOf(a) === slotOf(b)
}
