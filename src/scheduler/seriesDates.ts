import { isSameDate } from '@/core/dates/calendar'
import type { WallClock } from '@/core/dates/clocks'
import { instantInZone, toZoneWallClock } from '@/core/dates/dates'
import { minutesBetween, plusMinutes } from '@/core/dates/wallMinutes'
import { copyReservation } from '@/core/records/reservations/copyReservation'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'

/** A reservation's time of day and length on another day, as wall clocks of `zone`. */
export function timesOnDay(day: WallClock, reservation: ReservationOccurrence, zone: string) {
  const { utcstartdate, utcenddate } = reservation
  const start = utcstartdate ? toZoneWallClock(utcstartdate, zone) : reservation.startdate
  const end = utcenddate ? toZoneWallClock(utcenddate, zone) : reservation.enddate
  const startdate = new Date(new Date(day).setHours(start.getHours(), start.getMinutes(), 0, 0))
  return { startdate, enddate: plusMinutes(startdate, minutesBetween(start, end)) }
}

/** An occurrence with the times and places that it gets when the edited series is saved. */
export function dateOfSeries(
  date: ReservationOccurrence,
  series: ReservationOccurrence,
  /** The zone of the series. */
  zone: string,
): ReservationOccurrence {
  const original = date.utcoccurrencedate ?? date.utcstartdate
  const day = original ? toZoneWallClock(original, zone) : date.startdate
  const exception = series.exceptions.find(({ occurrenceDate }) => isSameDate(occurrenceDate, day))
  const { startdate, enddate } = exception
    ? { startdate: exception.startDate, enddate: exception.endDate }
    : timesOnDay(day, series, zone)
  const places = exception?.locations ?? series.locations
  return Object.assign(copyReservation(date), {
    subject: series.subject,
    locations: places.map((place) => (typeof place === 'object' ? place.id : place)),
    startdate,
    enddate,
    utcstartdate: instantInZone(startdate, zone),
    utcenddate: instantInZone(enddate, zone),
  })
}
