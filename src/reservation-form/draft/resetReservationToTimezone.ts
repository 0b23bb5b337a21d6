import { MIN_DATE } from '@/core/codes'
import { toZoneWallClock } from '@/core/dates/dates'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { ianaZone } from '@/profile/ianaZone'
import { copyReservation } from '@/core/records/reservations/copyReservation'

/**
 * A copy with its wall-clock times in `zone`, by default the reservation's own. Lists hold them in
 * the device's time zone.
 */
export function resetReservationToTimezone(
  given: ReservationOccurrence,
  zone = ianaZone(given.timezone),
): ReservationOccurrence {
  const reservation = copyReservation(given)
  const { utcstartdate, utcenddate, utcearliestcheckin, utcoccurrencedate } = reservation
  if (!reservation.timezone || !utcstartdate || !utcenddate) return reservation
  reservation.startdate = toZoneWallClock(utcstartdate, zone)
  reservation.enddate = toZoneWallClock(utcenddate, zone)
  if (utcearliestcheckin) reservation.earliestcheckin = toZoneWallClock(utcearliestcheckin, zone)
  const { reservationrecurrence: recurrence } = reservation
  if (recurrence?.endby && recurrence.utcendby) {
    recurrence.endby = toZoneWallClock(recurrence.utcendby, zone)
    // Forms change the wall clock alone, which a later call must not set back.
    delete recurrence.utcendby
  }
  // The empty date stands for the whole series and must not be converted.
  if (utcoccurrencedate && utcoccurrencedate.getTime() !== Date.parse(MIN_DATE))
    reservation.occurrencedate = toZoneWallClock(utcoccurrencedate, zone)
  for (const order of reservation.orders) {
    if (order.utcservingtimedate)
      order.servingtimedate = toZoneWallClock(order.utcservingtimedate, zone)
  }
  return reservation
}
