import { ATTENDEE_LOCATION } from '@/core/codes'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'

type Reservation = Pick<ReservationOccurrence, 'attendees' | 'locations' | 'startdate' | 'enddate'>

/** The user's places in a reservation; empty when they don't attend in person. */
export function ownPlaces({ attendees, locations }: Reservation, userId?: number): number[] {
  const mine = attendees.find(({ userid }) => userid === userId)
  if (!mine || mine.physicallocation === ATTENDEE_LOCATION.REMOTE) return []
  return mine.locationid ? [mine.locationid] : locations
}

/** How long after its start a reservation still counts as the next one. */
const JUST_STARTED = 300_000

/** The user's place for now: that of the next reservation, else a running one, else the last. */
export function placeOfNow(
  reservations: readonly Reservation[],
  now: Date,
  userId?: number,
): number | undefined {
  let running: number | undefined
  let last: { end: Date; place: number } | undefined
  for (const reservation of reservations.toSorted((a, b) => +a.startdate - +b.startdate)) {
    const [place] = ownPlaces(reservation, userId)
    const { startdate, enddate } = reservation
    if (!place) continue
    if (+startdate > +now - JUST_STARTED) return place
    if (enddate >= now) running = place
    else if (!last || enddate > last.end) last = { end: enddate, place }
  }
  return running ?? last?.place
}
