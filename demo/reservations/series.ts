import { DAY, startOfDay } from '../dates'
import { toClock, toInstant } from '../zones'
import type { Details, Occurrence, Reservation } from './book'
import { daysOf, type Recurrence } from './recurrence'

/** How far ahead a series without end is entered. */
export const BOOKING_WINDOW = 366 * DAY

export interface Booking {
  id: string
  zone: string
  recurrence: Recurrence
  /** Instants of the first occurrence. */
  start: number
  end: number
  details: Details
}

/** A reservation with all its occurrences, each at the same time of day whatever the clocks do. */
export function createReservation({ details, start, end, ...rest }: Booking): Reservation {
  const { zone, recurrence } = rest
  const firstStart = toClock(start, zone)
  const firstEnd = toClock(end, zone)
  const midnight = startOfDay(firstStart)
  const limit = startOfDay(toClock(Date.now(), zone)) + BOOKING_WINDOW
  const reservation: Reservation = { ...rest, occurrences: [] }
  reservation.occurrences = daysOf(recurrence, midnight, Math.max(limit, midnight)).map(
    (day): Occurrence => {
      const moved = day - midnight
      const from = toInstant(firstStart + moved, zone)
      const to = toInstant(firstEnd + moved, zone)
      return {
        reservation,
        date: from,
        start: from,
        end: to,
        details,
        checkedinby: 0,
        terminated: false,
      }
    },
  )
  return reservation
}
