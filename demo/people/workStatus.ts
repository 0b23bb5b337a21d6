/*
 * Works out where a person is on a day, reports it for ranges of days, and changes it along with
 * the reservations it affects. `dayOf` merges the stored choice with what `occurrencesOn` finds in
 * the book. `plansFor` sorts what is left of a day, both for the options that are offered and for
 * the update that carries them out, so the two agree on what counts as a desk or a meeting.
 * Choices are stored under the start of the day, so a time has to pass through `startOfDay` before
 * it is used as a key.
 */
import {
  ATTENDEE_LOCATION,
  ATTENDEE_RESPONSE_TYPE,
  ATTENDEE_TYPE,
  RESERVATION_TYPE_FLAGS,
  USER_STATUS,
  type UserStatus,
} from '@/core/codes'
import { DAY, overlaps, startOfDay, toIso, weekdayOf } from '../dates'
import { ServerError, type Call, type Endpoints } from '../endpoint'
import type { Organisation } from '../organisation'
import { RESOURCE } from '../places/placeFields'
import { release } from '../reservations/releasing'
import type { Attendee, Occurrence } from '../reservations/book'
import { toInstant } from '../zones'
import type { Person } from './people'

const { IN_OFFICE, AT_HOME, NOT_WORKING } = USER_STATUS

/** A person's work status on a day: the one they set, or else derived from their reservations. */
export function dayOf(organisation: Organisation, person: Person, day: number) {
  // Status and building are stored independently, so either may be missing from a choice.
  const chosen = person.statuses.get(day)
  const taken = occurrencesOn(organisation, person, day)
  // An occurrence with neither a building nor remote attendance, such as a parking space alone,
  // implies nothing about the day.
  const present = taken.filter(({ place }) => place !== undefined)
  // Remote attendance counts unless it overlaps attendance in person. With a meeting in the office
  // from 9 to 12, a remote one from 10 to 11 adds nothing, but one from 14 to 15 makes the day
  // both in the office and at home.
  const remote = taken.filter(
    ({ mine, occurrence: { start, end } }) =>
      mine.physicallocation === ATTENDEE_LOCATION.REMOTE &&
      !present.some((at) => overlaps(start, end, at.occurrence.start, at.occurrence.end)),
  )
  // Two meetings in building 3 and one in building 5 give `[3, 5]`.
  const booked = [...new Set(present.flatMap(({ place }) => place ?? []))]
  // A chosen status other than in the office hides the buildings of the reservations, but a chosen
  // building is still reported.
  const isAway = chosen?.status !== undefined && chosen.status !== IN_OFFICE
  const buildings = chosen?.building ? [chosen.building] : isAway ? [] : booked
  return {
    status: chosen?.status === undefined ? implied() : [chosen.status],
    explicit: chosen?.status !== undefined,
    building: chosen?.building ?? null,
    buildings,
  }

  // Reservations go before preferences, so a meeting in the office on a day off counts as
  // presence. An empty list means that nothing is known about the day.
  function implied(): UserStatus[] {
    const { workingdays, workfromhome } = person.preferences
    if (present.length || remote.length) {
      return [...(present.length ? [IN_OFFICE] : []), ...(remote.length ? [AT_HOME] : [])]
    }
    // `workingdays` is a bit mask: where `weekdayOf` gives 3, the bit tested is 8.
    if (!(workingdays & (1 << weekdayOf(day)))) return [NOT_WORKING]
    return workfromhome ? [AT_HOME] : []
  }
}

interface Taken {
  occurrence: Occurrence
  mine: Attendee
  /** The building's id, if the person attends in person. */
  place?: number
}

/** A person's occurrences on a day, except permanent places, which don't imply presence. */
function occurrencesOn({ book, places }: Organisation, person: Person, day: number): Taken[] {
  // Both ends of the day are converted in the person's zone, since a day on which the clocks
  // change doesn't last 24 hours.
  const from = toInstant(day, person.zone)
  return book
    .ofPeople([person.id], from, toInstant(day + DAY, person.zone))
    .flatMap((occurrence) => {
      const { details, terminated } = occurrence
      // Without an attendee entry of their own, the person has no part in the occurrence and it is
      // dropped below.
      const mine = details.attendees.find(({ userid }) => userid === person.id)
      const isPermanent = (details.reservationtype & RESERVATION_TYPE_FLAGS.PERMANENT) !== 0
      const hasDeclined = mine?.responsetype === ATTENDEE_RESPONSE_TYPE.DECLINED
      if (!mine || terminated || isPermanent || hasDeclined) return []
      // A location in the person's own entry replaces those of the whole occurrence. Parking
      // spaces and vehicles are passed over, as they don't put anybody in a building.
      const here = places
        .some(mine.locationid ? [mine.locationid] : details.locations)
        .find(({ resourcetypes: [kind] }) => kind !== RESOURCE.parking && kind !== RESOURCE.vehicle)
      const isRemote = mine.physicallocation === ATTENDEE_LOCATION.REMOTE
      return {
        occurrence,
        mine,
        place: here && !isRemote ? places.buildingOf(here)?.id : undefined,
      }
    })
}

/**
 * Spreading `false` adds nothing, so `buildingids` is absent, not empty, unless the request asks
 * for it.
 */
function dayRecord({ organisation, body }: Call, person: Person, day: number) {
  const { status, explicit, building, buildings } = dayOf(organisation, person, day)
  return {
    date: toIso(day),
    status,
    explicit,
    buildingid: building,
    ...(body.flag('includebuildingids') && { buildingids: buildings }),
  }
}

function daysFor(call: Call, person: Person) {
  const first = startOfDay(call.body.time('datefrom'))
  const last = startOfDay(call.body.time('dateto'))
  // Both ends are included: from the 1st to the 7th is 6 + 1 = 7 days. A range that ends before it
  // starts gives less than 1 and is refused, while a long one is cut to 800 days.
  const count = Math.min(Math.floor((last - first) / DAY) + 1, 800)
  if (!first || count < 1) throw new ServerError('Please choose at least one day.')
  return Array.from({ length: count }, (_, index) => dayRecord(call, person, first + index * DAY))
}

export const workStatusEndpoints: Endpoints = {
  'webapi/users/getuserstatus': (call) => daysFor(call, call.person),
  'webapi/users/getcontactstatus': (call) =>
    call.body.numbers('userids').flatMap((userid) => {
      const person = call.organisation.people.get(userid)
      // No statuses for contacts, or for people who don't want to be found.
      const isOpen = person && !person.isContact && person.preferences.allowcolleaguestofindme
      // Unknown and closed people still get an entry, with an empty status.
      return { userid, status: isOpen ? daysFor(call, person) : [] }
    }),

  'webapi/users/statuschangeoptions': (call) => {
    const { mine, desks, permanent } = plansFor(call)
    const isHost = ({ mine: { attendeetype } }: Taken) => attendeetype === ATTENDEE_TYPE.HOST
    return {
      permanentlocationstorelease: permanent.length > 0,
      attendingreservations: mine.some((taken) => !isHost(taken)),
      hostingreservations: mine.some(isHost),
      deskreservationsexist: desks.length > 0,
    }
  },

  'webapi/users/updateuserstatus': (call) => {
    const { organisation, person, body } = call
    const { book } = organisation
    const day = startOfDay(body.time('date'))
    if (!day) throw new ServerError('This day is missing.')
    const { mine, desks, permanent } = plansFor(call)
    // Works on a copy, so a status that `statusOf` refuses leaves the stored choice as it was.
    const choice = { ...person.statuses.get(day) }
    if (body.has('status')) choice.status = statusOf(body.number('status'))
    // A missing building clears the stored one, unless the request sets a status.
    if (body.has('buildingid') || !body.has('status')) choice.building = body.number('buildingid')
    person.statuses.set(day, choice)

    // The lists were gathered before anything is released, so a release can't change which
    // occurrences the later steps handle.
    if (body.flag('releasepermanentlocations')) for (const each of permanent) release(book, each)
    if (body.flag('releasedesks')) for (const { occurrence } of desks) release(book, occurrence)
    for (const { occurrence, mine: own } of mine) {
      const isHost = own.attendeetype === ATTENDEE_TYPE.HOST
      // Hosts and guests are governed by different flags: hosts stay on as remote attendees,
      // guests decline. With one flag set, the other kind is left alone.
      if (isHost ? !body.flag('respondasremote') : !body.flag('declineinvitations')) continue
      book.change(occurrence, ({ details }) => {
        // The entry is looked up in the details that `change` passes in, not taken from the list
        // read earlier.
        const entry = details.attendees.find(({ userid }) => userid === person.id)
        if (entry && isHost) entry.physicallocation = ATTENDEE_LOCATION.REMOTE
        else if (entry) entry.responsetype = ATTENDEE_RESPONSE_TYPE.DECLINED
      })
    }
    person.changed = Date.now()
    // Derived again after the changes, so the answer takes released and declined reservations into
    // account.
    return [dayRecord(call, person, day)]
  },
}

function statusOf(code: number) {
  const status = Object.values(USER_STATUS).find((known) => known === code)
  if (!status) throw new ServerError('This status is not known.')
  return status
}

/** The person's occurrences on the requested day that haven't ended yet. */
function plansFor({ organisation, person, body }: Call) {
  const { book, places } = organisation
  const day = startOfDay(body.time('date'))
  // What has ended stays untouched, but a reservation that is still running counts as ahead.
  const isAhead = ({ end }: Occurrence) => end > Date.now()
  const taken = occurrencesOn(organisation, person, day).filter(({ occurrence }) =>
    isAhead(occurrence),
  )
  // A desk reserved with a second attendee counts as a meeting, so it is declined or attended
  // remotely, not released as a desk.
  const isDesk = ({ occurrence: { details } }: Taken) =>
    details.attendees.length === 1 &&
    places
      .some(details.locations)
      .some(({ resourcetypes }) => resourcetypes.includes(RESOURCE.desk))
  const from = toInstant(day, person.zone)
  // `occurrencesOn` leaves out permanent places, so they take a query of their own over the same
  // day.
  const permanent = book
    .ofPeople([person.id], from, toInstant(day + DAY, person.zone))
    .filter(
      (occurrence) =>
        occurrence.details.reservationtype & RESERVATION_TYPE_FLAGS.PERMANENT &&
        !occurrence.terminated &&
        isAhead(occurrence),
    )
  return { mine: taken.filter((each) => !isDesk(each)), desks: taken.filter(isDesk), permanent }
}
