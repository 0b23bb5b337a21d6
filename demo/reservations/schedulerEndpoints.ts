/*
 * Answers queries for the occurrences in a span of time and polls for changes within one. Local
 * times from a request become instants before the book is searched, and `wireRecord` turns the
 * results back into local times, hiding private fields from callers who may not see them. The
 * report by person skips that step and builds its own rows as a JSON string. Both polls share
 * `changes` and differ only in the test that decides whether a change concerns the caller.
 */
import { DAY, startOfDay, toWire } from '../dates'
import type { Call, Endpoints } from '../endpoint'
import { toClock, toInstant, zoneOf } from '../zones'
import type { Occurrence } from './book'
import { attendeeRecord, maySee } from './occurrenceRecord'
import { readerOf } from './readEndpoints'

/** The legacy read endpoints, with "/Date(…)/" dates, and the polls for changes. */
export const schedulerEndpoints: Endpoints = {
  'Services/SchedulerWS.svc/GetReservations4': (call) => {
    const { organisation, body } = call
    const zone = zoneOf(call)
    const date = body.time('date')
    const from = toInstant(date, zone)
    // The days are added to the local date before the conversion, so a day on which the clocks
    // change still ends at the same local time. A range of 0 counts as one day.
    const to = toInstant(date + Math.max(1, body.number('range')) * DAY, zone)
    const holds = organisation.book.holders(body.numbers('locationids'), from, to)
    // An occurrence with two of the requested places comes back as two holds. The set compares by
    // identity and leaves one record for it.
    const occurrences = new Set(holds.map(({ occurrence }) => occurrence))
    return { reservationOccurrences: [...occurrences].map((each) => wireRecord(call, each)) }
  },
  'Services/ReservationsWS.svc/GetReservationsByUserIdsBetweenDates': (call) => {
    const { organisation, body } = call
    const zone = zoneOf(call)
    const from = toInstant(body.time('from'), zone)
    const to = toInstant(body.time('to'), zone)
    return organisation.book
      .ofPeople(body.numbers('userids'), from, to)
      .map((occurrence) => wireRecord(call, occurrence))
  },
  'Services/ReportingWS.svc/ReservationSummaryByLocationAndHostOrAttendee': (call) => {
    const { organisation, body } = call
    const { places, people, book } = organisation
    const from = toInstant(body.time('startDate'), zoneOf(call))
    const to = toInstant(body.time('endDate'), zoneOf(call))
    // Ids of unknown people drop out here too, since their preference reads as undefined.
    const findable = body
      .numbers('users')
      .filter((id) => people.get(id)?.preferences.allowcolleaguestofindme)
    // Gives one row per place: an occurrence in two places yields two rows with the same
    // ReservationID, one without places yields none.
    const rows = book
      .ofPeople(findable, from, to)
      .filter(({ terminated }) => body.flag('terminated') || !terminated)
      .flatMap(({ details, reservation }) =>
        places.some(details.locations).map(({ id, name, floorplanid = 0 }) => ({
          ReservationID: reservation.id,
          LocationID: id,
          LocationName: name,
          FloorplanID: floorplanid,
        })),
      )
    // This answer is JSON within JSON.
    return JSON.stringify(rows)
  },

  'Listener/MobileWS.svc/Pull': (call) =>
    changes(call, ({ people }) => people.includes(call.person.id)),
  'Listener/SchedulerWS.svc/Pull': (call) => {
    const places = call.body.numbers('locationids')
    return changes(call, (change) => change.places.some((id) => places.includes(id)))
  },
}

/**
 * Times are sent in the caller's zone, while `timeZone` names the reservation's own. Without the
 * right to see the details, the subject becomes 'Private' and the attendees an empty list; the
 * other fields stay as they are.
 */
function wireRecord(call: Call, occurrence: Occurrence) {
  const { details, reservation, date, start, end, checkedinby, terminated } = occurrence
  const clock = (instant: number) => toWire(toClock(instant, zoneOf(call)))
  const isVisible = maySee(details, call.person)
  return {
    id: reservation.id,
    subject: isVisible ? details.subject : 'Private',
    occurrenceDate: clock(date),
    startDate: clock(start),
    endDate: clock(end),
    timeZone: reservation.zone,
    checkedinby,
    terminated,
    approved: details.approved,
    reservationtype: details.reservationtype,
    services: details.services,
    categories: details.categories,
    attendees: (isVisible ? details.attendees : []).map((attendee) =>
      attendeeRecord(attendee, readerOf(call)),
    ),
    locations: call.organisation.places
      .some(details.locations)
      .map(({ id, name }) => ({ id, name })),
  }
}

/** The poll's response: whether anything changed on the displayed days since the last poll. */
function changes(
  { organisation, body, me, session }: Call,
  concerns: (change: { people: number[]; places: number[] }) => boolean,
) {
  const now = Date.now()
  // This is an instant, whereas `date` is already a local time, so only the fallback below goes
  // through `toClock`. If `date` is 0, the span starts on the day of the last poll.
  const since = body.time('fromdate')
  // Start at midnight: reservations that ended earlier that day may have changed too.
  const first = startOfDay(body.time('date') || toClock(since, session.zone))
  const from = toInstant(first, session.zone)
  const to = toInstant(first + Math.max(1, body.number('range')) * DAY, session.zone)
  return {
    serverTime: toWire(toClock(now, session.zone)),
    transDate: toWire(now),
    user: me.changed >= since,
    location: false,
    reservations: organisation.book.changedSince(since, from, to).some(concerns),
    notifications: [],
  }
}
