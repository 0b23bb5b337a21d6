/*
 * Fills the book with reservations described by short plans, using helpers that turn day counts,
 * clock times and place names into the instants and ids a plan needs. A plan is expanded with
 * defaults into a full reservation, checked for conflicts as a whole and only then added and
 * announced. All days are wall-clock midnights counted from the day on which the planner was
 * constructed.
 */
import {
  ATTENDEE_LOCATION,
  ATTENDEE_RESPONSE_TYPE,
  ATTENDEE_TYPE,
  COLLAB_GROUP_TYPES,
  PRIVACY_LEVELS,
  RESERVATION_TYPE_FLAGS,
  type AttendeeResponseType,
} from '@/core/codes'
import { DAY, startOfDay, timeOfDay, weekdayOf } from '../dates'
import type { Organisation } from '../organisation'
import { LONDON, toClock, toInstant } from '../zones'
import type { Attendee, Details, Occurrence } from './book'
import { invite } from './invitations'
import { once, type Recurrence } from './recurrence'
import { createReservation } from './series'

export interface Plan {
  /**
   * Start and end are instants, such as `at` returns, not wall-clock times.
   */
  start: number
  end: number
  host: number
  guests?: number[]
  locations?: number[]
  zone?: string
  recurrence?: Partial<Recurrence>
  /** The id of the group through which the guests were invited. */
  group?: number
  /** Ids of the remote attendees. */
  remote?: number[]
  /** Responses by user id. The default is accepted. */
  answers?: Record<number, AttendeeResponseType>
  /** Checks the host in to the occurrences that have started. */
  checkedIn?: boolean
  /**
   * Overrides the defaults in `enter`, except for locations and attendees, which are set after it
   * from the plan's own fields.
   */
  details?: Partial<Details>
}

/** Creates the demo's reservations directly, without a request. */
export class Planner {
  /** Today's midnight, as a wall-clock time in London. */
  readonly today = startOfDay(toClock(Date.now(), LONDON))

  constructor(private readonly organisation: Organisation) {}

  /**
   * Expects a wall-clock midnight such as `today` or a result of `workday`, and gives the instant
   * at which clocks in `zone` show that time.
   */
  at(day: number, time: string, zone = LONDON) {
    return toInstant(day + timeOfDay(time), zone)
  }

  /** The n-th working day from today; today itself for 0. */
  workday(count: number) {
    let day = this.today
    // Only working days use up the count: from a Friday, 1 passes Saturday and Sunday and ends on
    // Monday. Negative counts go backwards, and 0 returns today even at a weekend.
    for (let left = Math.abs(count); left;) {
      day += Math.sign(count) * DAY
      if (!isWeekend(day)) left--
    }
    return day
  }

  named(...names: string[]) {
    const { places } = this.organisation
    return names.map((name) => {
      const place = places.bookable().find((place) => place.name === name)
      // A misspelt name stops here instead of producing a booking without its place.
      if (!place) throw new Error(`No place is named ${name}`)
      return place.id
    })
  }

  /** Books a plan and returns its occurrences, or an empty list if a place is taken. */
  enter(plan: Plan): Occurrence[] {
    const { book } = this.organisation
    const { start, end, host, zone = LONDON, locations = [], recurrence, checkedIn } = plan
    const reservation = createReservation({
      id: book.nextId(),
      zone,
      recurrence: { ...once, ...recurrence },
      start,
      end,
      details: {
        subject: '',
        notes: '',
        services: [],
        categories: [],
        orders: [],
        fieldvalues: {},
        preparation: 0,
        cleanup: 0,
        privacy: PRIVACY_LEVELS.PUBLIC,
        reservationtype: RESERVATION_TYPE_FLAGS.RESERVATION,
        showtimeasfree: false,
        approved: true,
        ...plan.details,
        locations,
        attendees: attendeesOf(plan),
      },
    })
    // One conflict drops the whole plan, so a series is entered completely or not at all.
    if (reservation.occurrences.some((occurrence) => book.conflictsOf(occurrence).length)) return []
    for (const occurrence of reservation.occurrences) {
      if (checkedIn && occurrence.start <= Date.now()) occurrence.checkedinby = host
    }
    book.add(reservation)
    const next = reservation.occurrences.find(({ end }) => end > Date.now())
    // Only the first occurrence that hasn't ended leads to invitations, so a reservation in the
    // past sends none. The empty set means that nobody was invited before.
    if (next) invite(this.organisation, next, new Set())
    return reservation.occurrences
  }
}

export function isWeekend(day: number) {
  // Sunday is 0 and Saturday 6, the two weekday numbers that 6 divides.
  return weekdayOf(day) % 6 === 0
}

function attendeesOf({ host, guests = [], locations = [], ...plan }: Plan) {
  const { remote = [], answers = {}, group } = plan
  // The host comes first in the list. A place is assigned to an attendee only if the plan has
  // exactly one and the attendee isn't remote; with two places `locationid` is 0.
  return [host, ...guests].map((userid): Attendee => {
    const isHost = userid === host
    return {
      userid,
      attendeetype: isHost ? ATTENDEE_TYPE.HOST : ATTENDEE_TYPE.REQUIRED,
      physicallocation: remote.includes(userid)
        ? ATTENDEE_LOCATION.REMOTE
        : ATTENDEE_LOCATION.PHYSICAL,
      locationid: locations.length === 1 && !remote.includes(userid) ? (locations[0] ?? 0) : 0,
      responsetype: answers[userid] ?? ATTENDEE_RESPONSE_TYPE.ACCEPTED,
      directassign: !group || isHost,
      collabgroups:
        group && !isHost
          ? [{ collabgroupid: group, collabgrouptype: COLLAB_GROUP_TYPES.PUBLIC }]
          : [],
    }
  })
}
