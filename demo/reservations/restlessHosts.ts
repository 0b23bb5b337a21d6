/*
 * Wraps the polling endpoint so that a client's own polls drive the simulated changes, without a
 * timer. Each poll may first move a meeting and is then answered by the regular endpoint, so that
 * answer is computed after the move.
 */
import { HOUR, MINUTE } from '../dates'
import type { Call, Endpoints } from '../endpoint'
import type { Organisation } from '../organisation'
import { schedulerEndpoints } from './schedulerEndpoints'

const pull = 'Listener/MobileWS.svc/Pull'

/**
 * Simulates changes by others: every 30 seconds while a client polls, a host moves the user's
 * next meeting 15 minutes later, or back again.
 */
export function restlessHosts(): Endpoints {
  // Each organisation has its own clock, and the weak keys don't keep a discarded organisation in
  // memory.
  const lastMoves = new WeakMap<Organisation, number>()
  return {
    [pull]: (call) => {
      // `last` keeps the old time while the map gets the new one. The first poll therefore only
      // starts the clock.
      const last = lastMoves.get(call.organisation)
      if (!last || Date.now() - last > 30_000) lastMoves.set(call.organisation, Date.now())
      if (last && Date.now() - last > 30_000) moveNextMeeting(call)
      return schedulerEndpoints[pull]?.(call)
    },
  }
}

function moveNextMeeting({ organisation: { book }, person }: Call) {
  const soon = Date.now() + 20 * MINUTE
  const meeting = book
    .ofPeople([person.id], soon, soon + 8 * HOUR)
    .find(
      ({ start, details: { attendees } }) =>
        start > soon && attendees.length > 1 && attendees[0]?.userid !== person.id,
    )
  if (!meeting) return
  // A meeting at its original 10:00 gets +15 minutes; at 10:15 the difference is -15 and takes it
  // back.
  const shift = meeting.start === meeting.date ? 15 * MINUTE : meeting.date - meeting.start
  // The conflict check gets a copy, so a refused move leaves the stored meeting as it was.
  const moved = { ...meeting, start: meeting.start + shift, end: meeting.end + shift }
  if (book.conflictsOf(moved).length) return
  book.change(meeting, (occurrence) => {
    occurrence.start = moved.start
    occurrence.end = moved.end
  })
}
