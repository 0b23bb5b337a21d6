import { toZoneWallClock } from '@/core/dates/dates'
import type { Instant } from '@/core/dates/clocks'
import { copyReservation } from '@/core/records/reservations/copyReservation'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { ianaZone } from '@/profile/ianaZone'

/** What becomes other; whatever isn't named stays. */
export interface Reschedule {
  start?: Instant
  end?: Instant
  /** One place in exchange for another. The reservation keeps its others. */
  places?: { from: number; to: number }
}

/** A copy with other times or places. Its dates are those of its own zone, as a save needs them. */
export function rescheduled(
  reservation: ReservationOccurrence,
  { start, end, places }: Reschedule,
): ReservationOccurrence {
  const copy = copyReservation(reservation)
  const zone = ianaZone(copy.timezone)
  copy.utcstartdate = start ?? reservation.utcstartdate
  copy.utcenddate = end ?? reservation.utcenddate
  if (copy.utcstartdate) copy.startdate = toZoneWallClock(copy.utcstartdate, zone)
  if (copy.utcenddate) copy.enddate = toZoneWallClock(copy.utcenddate, zone)
  if (places)
    // It may have the other one already.
    copy.locations = [
      ...new Set(copy.locations.map((id) => (Number(id) === places.from ? places.to : Number(id)))),
    ]
  return copy
}
