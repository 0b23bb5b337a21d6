import { DAY, startOfDay } from '../dates'
import { toClock, toInstant } from '../zones'
import type { Details, Occurrence, Reservation } from './book'
import { daysOf, type Recurrence } from './recurrence'

/** How far ahead one can book, and how far an endless series is expanded. */
export const BOOKING_WINDOW = 366 * DAY

export interface Booking {
  id: string
  zone: string
  recurrence: Recurrence
  /** Instants of the first occurrence. */
  start: number
  end: number
  details: Details
  exceptions?: Exception[]
}

/** An occurrence that differs from its series, or doesn't take place. */
export interface Exception extends Partial<Pick<Details, 'locations' | 'preparation' | 'cleanup'>> {
  date: number
  start: number
  end: number
  skip: boolean
}

/** Creates a reservation with all its occurrences, at the same local time across clock changes. */
export function createReservation({ details, start, end, exceptions = [], ...rest }: Booking) {
  const { zone, recurrence } = rest
  const firstStart = toClock(start, zone)
  const firstEnd = toClock(end, zone)
  const midnight = startOfDay(firstStart)
  const limit = startOfDay(toClock(Date.now(), zone)) + BOOKING_WINDOW
  const times = daysOf(recurrence, midnight, Math.max(limit, midnight)).map((day) => ({
    start: toInstant(firstStart + day - midnight, zone),
    end: toInstant(firstEnd + day - midnight, zone),
  }))
  const [first = { start, end }] = times
  const reservation: Reservation = { ...rest, first, occurrences: [], skipped: [] }
  const dayOf = (instant: number) => startOfDay(toClock(instant, zone))
  for (const { start: date, end } of times) {
    const common: Occurrence = {
      reservation,
      date,
      start: date,
      end,
      details,
      checkedinby: 0,
      terminated: false,
    }
    // Match by day, since the series itself may have moved to another time.
    const exception = exceptions.find((exception) => dayOf(exception.date) === dayOf(date))
    if (exception?.skip) reservation.skipped.push(common)
    else reservation.occurrences.push(exception ? except(common, exception) : common)
  }
  return reservation
}

function except(common: Occurrence, { start, end, date: _date, skip: _skip, ...own }: Exception) {
  return { ...common, start, end, details: { ...common.details, ...own } }
}
