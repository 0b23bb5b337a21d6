/*
 * Handles a save request from parsing to response. The request is first read into a draft that
 * leaves the book untouched, then checked for rights, times, places and conflicts, and only then
 * stored. What is stored depends on the draft: a new reservation, a replacement for an existing
 * one, or a change to a single occurrence of a series. Requests carry wall-clock times, which are
 * converted to instants in the reservation's zone on the way in and back again for the response.
 */
import {
  ATTENDEE_LOCATION,
  ATTENDEE_RESPONSE_TYPE,
  ATTENDEE_TYPE,
  FIELD_DATATYPES,
  PRIVACY_LEVELS,
  RECURRENCE_TYPES,
  RESERVATION_TYPE_FLAGS,
  type AttendeeLocation,
  type AttendeeType,
} from '@/core/codes'
import { REPEAT_ON_KEYS } from '@/core/dates/weekdays'
import { DAY, startOfDay, toWire } from '../dates'
import { notFound, ServerError, type Call, type Fields } from '../endpoint'
import { SCHEDULERS } from '../people/people'
import { mayBook } from '../places/places'
import { reservationFields } from '../settings/forms'
import { SERVICE, services } from '../settings/services'
import { isZone, toClock, toInstant } from '../zones'
import {
  endWithCleanUp,
  type Attendee,
  type Details,
  type Hold,
  type Occurrence,
  type Order,
  type Reservation,
} from './book'
import { invite } from './invitations'
import { attendeeRecord, recurrenceRecord, type Reader } from './occurrenceRecord'
import { findReservation, occurrenceOn } from './readEndpoints'
import { formatDay, isSeries, once, type Recurrence } from './recurrence'
import { checkRights } from './rights'
import { BOOKING_WINDOW, createReservation, type Exception } from './series'
import { summaryHtml } from './summary'

const { OPEN, REQUIRES_ATTENDANCE_CONFIRMATION, RESERVATION, UNCONFIRMED } = RESERVATION_TYPE_FLAGS

/** The reservation type flags that users can set. */
const chosenFlags = OPEN | REQUIRES_ATTENDANCE_CONFIRMATION

/** A parsed save request that isn't stored yet. */
export interface Draft {
  /**
   * When one occurrence of a series is edited, this is a temporary single reservation that only
   * carries the new times and details.
   */
  reservation: Reservation
  /** The stored reservation, when one is being edited. */
  existing?: Reservation
  /** Only this occurrence of the existing series changes. */
  occurrence?: Occurrence
}

export function readDraft(call: Call): Draft {
  const { body, session } = call
  const id = body.text('reservationId')
  // An empty id or "0" asks for a new reservation, while an id that isn't in the book throws.
  const existing = id && id !== '0' ? findReservation(call, id) : undefined
  const asked = body.text('timezone')
  // An unusable zone falls back to that of the stored reservation, so an edit doesn't move it to
  // the session's zone.
  const zone = isZone(asked) ? asked : (existing?.zone ?? session.zone)
  const start = toInstant(body.time('startDate'), zone)
  const end = toInstant(body.time('endDate'), zone)
  const wanted = readRecurrence(body)
  const isOneOfMany = wanted.recurrencetype === RECURRENCE_TYPES.OCCURRENCE
  // Stays undefined if the stored reservation isn't a series; the request then replaces that
  // reservation as a whole.
  const occurrence =
    existing && isOneOfMany && isSeries(existing.recurrence)
      ? occurrenceOn(existing, body.time('occurrenceDate'), [existing.zone, session.zone])
      : undefined
  // For a whole series, the first occurrence stands for the earlier details.
  const before = occurrence?.details ?? existing?.occurrences[0]?.details
  // A new reservation keeps an empty id until it is stored, so a refused draft uses up no number.
  const reservation = createReservation({
    id: existing?.id ?? '',
    zone,
    recurrence: isOneOfMany ? once : wanted,
    start,
    end,
    details: readDetails(call, zone, before),
    exceptions: isOneOfMany
      ? []
      : body.records('exceptions').map((each) => readException(each, zone)),
  })
  return { reservation, existing, occurrence }
}

function readRecurrence(body: Fields): Recurrence {
  // Zero is replaced where it makes no sense, such as a frequency or a day of the month. `weekday`
  // keeps its 0, which means Sunday.
  const numbers = {
    recurrencetype: body.number('recurrencetype'),
    pattern: body.number('pattern'),
    frequency: body.number('frequency') || 1,
    day: body.number('day') || 1,
    week: body.number('week') || 1,
    weekday: body.number('weekday'),
    month: body.number('month') || 1,
    range: body.number('range'),
    endafter: body.number('endafter'),
    firstdayofweek: body.number('firstdayofweek'),
  }
  // The reverse of `recurrenceRecord`: flags at index 1 and 4 give 2 + 16 = 18.
  const repeaton = REPEAT_ON_KEYS.reduce(
    (mask, key, index) => mask | (body.flag(key) ? 1 << index : 0),
    0,
  )
  return { ...numbers, repeaton, endby: body.time('endby') }
}

function readException(fields: Fields, zone: string): Exception {
  // Absent fields are left out instead of becoming an empty list or 0, which keeps "not mentioned"
  // apart from "none".
  return {
    date: toInstant(fields.time('occurrenceDate'), zone),
    start: toInstant(fields.time('startDate'), zone),
    end: toInstant(fields.time('endDate'), zone),
    skip: fields.flag('skip'),
    ...(fields.has('locations') && { locations: fields.numbers('locations') }),
    ...(fields.has('preparationTime') && { preparation: fields.number('preparationTime') }),
    ...(fields.has('cleanupTime') && { cleanup: fields.number('cleanupTime') }),
  }
}

function readDetails(call: Call, zone: string, before?: Details): Details {
  const { body } = call
  const ordered = body.numbers('services')
  const needsApproval = services.some(
    ({ id, servicetype }) => servicetype === SERVICE.approval && ordered.includes(id),
  )
  // An edit keeps an approval that was given earlier; a new reservation with an approval service
  // starts without one.
  const approved = !needsApproval || (before?.approved ?? false)
  // Flags that users can't set survive an edit. The chosen ones are cleared first, since otherwise
  // switching one off would have no effect, and UNCONFIRMED is worked out anew below.
  const kept = (before?.reservationtype ?? RESERVATION) & ~chosenFlags & ~UNCONFIRMED
  // The mask drops all other flags of the request, so a client can't set them.
  const chosen = body.number('reservationType') & chosenFlags
  // Repeated places are reduced to one. A custom preparation or clean-up time of 0 gives way to
  // the general field.
  return {
    subject: body.text('subject').trim(),
    notes: body.text('notes'),
    locations: [...new Set(body.numbers('locations'))],
    attendees: readAttendees(call, before),
    services: ordered,
    categories: body.numbers('categories'),
    orders: body.records('orders').map((order, index) => readOrder(order, index, zone)),
    fieldvalues: readFieldValues(body.json('fields'), call.session.zone),
    preparation: body.number('custompreparationtime') || body.number('preparationTime'),
    cleanup: body.number('customcleanuptime') || body.number('cleanupTime'),
    privacy: body.number('privacy') || PRIVACY_LEVELS.PUBLIC,
    reservationtype: kept | chosen | (approved ? 0 : UNCONFIRMED),
    showtimeasfree: body.flag('showTimeAsFree'),
    approved,
  }
}

function readAttendees({ body, organisation, person }: Call, before?: Details): Attendee[] {
  // The order is a ranking: somebody listed both as host and as optional stays host, because the
  // first role is kept.
  const lists: [string, AttendeeType][] = [
    ['hosts', ATTENDEE_TYPE.HOST],
    ['requiredAttendees', ATTENDEE_TYPE.REQUIRED],
    ['optionalAttendees', ATTENDEE_TYPE.OPTIONAL],
  ]
  const roles = new Map<number, AttendeeType>()
  for (const [list, type] of lists) {
    for (const userid of body.numbers(list)) {
      if (!organisation.people.has(userid)) throw notFound('One of these people is not known here.')
      if (!roles.has(userid)) roles.set(userid, type)
    }
  }
  // Somebody has to be host, so the caller becomes it, even if already listed in another role.
  if (!body.numbers('hosts').length) roles.set(person.id, ATTENDEE_TYPE.HOST)
  const more = new Map(body.records('attendeeLocations').map((at) => [at.number('userid'), at]))
  return [...roles].map(([userid, attendeetype]) => {
    const given = more.get(userid)
    const known = before?.attendees.find((attendee) => attendee.userid === userid)
    // Hosts and the caller count as accepted from the start, unless an earlier response is known.
    // The others begin without a response.
    const comes = attendeetype === ATTENDEE_TYPE.HOST || userid === person.id
    const groups = given?.records('collabgroups') ?? []
    return {
      userid,
      attendeetype,
      physicallocation: attendanceOf(given?.number('physicallocation')),
      locationid: given?.number('locationid') ?? 0,
      // Ignore responses in the request: nobody may respond for somebody else.
      responsetype:
        known?.responsetype ??
        (comes ? ATTENDEE_RESPONSE_TYPE.ACCEPTED : ATTENDEE_RESPONSE_TYPE.NONE),
      directassign: given?.has('directassign') ? given.flag('directassign') : !groups.length,
      collabgroups: groups.map((group) => ({
        collabgroupid: group.number('collabgroupid'),
        collabgrouptype: group.number('collabgrouptype'),
      })),
    }
  })
}

export function attendanceOf(code = 0): AttendeeLocation {
  // A code that isn't in the list, or none at all, becomes 0.
  return Object.values(ATTENDEE_LOCATION).find((known) => known === code) ?? 0
}

function readOrder(order: Fields, index: number, zone: string): Order {
  // Without a serving time this is 0, which is stored as it is instead of being converted to an
  // instant.
  const date = order.time('servingtimedate')
  // New orders may arrive with an id of 0 or below: -1 in the first row becomes 0 and then 1, the
  // row's number.
  return {
    serviceorderid: Math.max(order.number('serviceorderid'), 0) || index + 1,
    serviceid: order.number('serviceid'),
    servingtime: order.number('servingtime'),
    servingtimeoptions: order.number('servingtimeoptions') || 1,
    servingtimedate: date && toInstant(date, zone),
    orderitems: order.records('orderitems').map((item, line) => ({
      serviceorderitemid: item.number('serviceorderitemid') || line + 1,
      serviceitemoptionid: item.number('serviceitemoptionid'),
      quantity: item.number('quantity'),
    })),
  }
}

/**
 * Custom field values arrive by field name and are stored by id. Dates arrive as instants and are
 * stored as the user's wall-clock time.
 */
function readFieldValues(fields: Fields, zone: string) {
  const { DATE, DATETIME, TIME } = FIELD_DATATYPES
  const dates = new Set<number>([DATE, DATETIME, TIME])
  // Names without a configured field are dropped, and fields that the request leaves out get no
  // entry.
  return Object.fromEntries(
    reservationFields
      .filter(({ fieldname }) => fields.has(fieldname))
      .map(({ id, fieldname, datatype }) => {
        const value = fields.raw(fieldname)
        const isDate = dates.has(datatype) && typeof value === 'string'
        // The result is a wall-clock time written as if it were UTC: 08:00Z in a London summer is
        // stored as 09:00Z. A date field that holds no string keeps its value.
        return [id, isDate ? new Date(toClock(Date.parse(value), zone)).toISOString() : value]
      }),
  )
}

/** The conflicts of a draft's occurrences that haven't ended yet. */
export function conflictsOf({ organisation }: Call, { reservation }: Draft) {
  // Occurrences that are over can't block a save, so a long series stays editable. Each conflict
  // is paired with the occurrence that ran into it.
  return reservation.occurrences
    .filter(({ end }) => end > Date.now())
    .flatMap((wanted) => organisation.book.conflictsOf(wanted).map((taken) => ({ wanted, taken })))
}

export function saveReservation(call: Call) {
  const { organisation, body, url } = call
  const { book } = organisation
  const draft = readDraft(call)
  const { reservation, existing, occurrence } = draft
  // Throws on refusal, so it has to come before the first change to the book.
  checkDraft(call, draft)

  const [wanted] = reservation.occurrences
  if (!wanted)
    throw new ServerError('This series never takes place. Please check its days and its end.')
  // Collected before storing, because the change below replaces the details of the occurrence. For
  // a new reservation the set is empty.
  const invited = new Set(
    (occurrence ?? existing?.occurrences[0])?.details.attendees.map(({ userid }) => userid),
  )
  let saved = wanted
  if (occurrence) {
    // `date` is left alone on purpose: it identifies the occurrence within its series and marks it
    // as an exception once the start differs.
    book.change(occurrence, (changed) => {
      changed.start = wanted.start
      changed.end = wanted.end
      changed.details = wanted.details
    })
    // The response needs the stored occurrence with its series, not the temporary reservation of
    // the draft.
    saved = occurrence
  } else {
    // The new object knows nothing of check-ins or releases, so they are copied before it takes
    // the place of the old one under the same id.
    if (existing) keepWhatHappened(reservation, existing)
    else reservation.id = book.nextId()
    if (existing) book.remove(existing)
    book.add(reservation)
  }
  invite(organisation, saved, invited)

  const { zone, id } = saved.reservation
  // The response uses the reservation's zone instead of the session's, so its times match the
  // wall-clock times that were sent.
  const reader: Reader = { organisation, person: call.person, zone, origin: url.origin }
  const { details } = saved
  return {
    id,
    occurrence: {
      id,
      subject: details.subject,
      occurrenceDate: toWire(toClock(saved.date, zone)),
      startDate: toWire(toClock(saved.start, zone)),
      endDate: toWire(toClock(saved.end, zone)),
      locations: details.locations,
      attendees: details.attendees.map((attendee) => attendeeRecord(attendee, reader)),
    },
    reservationrecurrence: {
      ...recurrenceRecord(saved.reservation, reader),
      ...(occurrence && { recurrencetype: RECURRENCE_TYPES.OCCURRENCE }),
    },
    ...(body.flag('generateHtmlOutput') && {
      metaData: { htmloutput: summaryHtml(saved, organisation, call.person) },
    }),
  }
}

function checkDraft(call: Call, draft: Draft) {
  const { organisation, person } = call
  const { reservation, existing, occurrence } = draft
  const before = occurrence?.details ?? existing?.occurrences[0]?.details
  // The stored details decide, not those in the request, which could simply name the caller as
  // host.
  if (before) checkRights(call, before)
  // `occurrenceOn` answers an empty date with the next occurrence, and the edit would then hit one
  // that nobody had picked.
  if (occurrence && !call.body.time('occurrenceDate')) {
    throw new ServerError('It isn’t said which occurrence of the series is meant.')
  }
  // A series counts as over only when its last occurrence has ended, clean-up included. Schedulers
  // may still change it after that.
  const changed = occurrence ?? existing?.occurrences.at(-1)
  if (changed && endWithCleanUp(changed) <= Date.now() && !call.me.groups.includes(SCHEDULERS)) {
    throw new ServerError('This reservation is over.')
  }
  const [first] = reservation.occurrences
  if (!first || first.end <= first.start) {
    throw new ServerError('The end has to be later than the start.')
  }
  // Only new reservations are held to this, so one that has begun or passed its first date can
  // still be edited.
  if (!existing && first.end <= Date.now()) throw new ServerError('This time is over already.')
  if (first.start > Date.now() + BOOKING_WINDOW) {
    throw new ServerError('Reservations can be made up to a year ahead.')
  }
  for (const id of first.details.locations) {
    const place = organisation.places.get(id)
    if (!place) throw notFound('One of these places doesn’t exist.')
    // A place that is already booked may stay, even if the caller couldn't book it now. Otherwise,
    // a change of the subject alone could be refused.
    const isKept = before?.locations.includes(id)
    if (!isKept && !mayBook(place, person.groups)) {
      throw new ServerError(`You can’t book ${place.name}. Please choose another place.`)
    }
  }
  // The message names only the first conflict, although a series may have several.
  const [conflict] = conflictsOf(call, draft)
  if (conflict)
    throw new ServerError(describeConflict(call, conflict.taken), 'VX3.ConflictException', 409)
}

/** "Anchor Room is taken from 11:30 to 12:20 on Tuesday 9 June. Please choose another …" */
function describeConflict({ organisation, session }: Call, { place, from, to }: Hold) {
  const clock = (instant: number) =>
    new Date(toClock(instant, session.zone)).toISOString().slice(11, 16)
  const name = organisation.places.get(place)?.name
  const day = formatDay(toClock(from, session.zone))
  // From 24 hours on, clock times would say little, so only the day is named.
  const isWholeDay = to - from >= DAY
  const time = isWholeDay ? '' : ` from ${clock(from)} to ${clock(to)}`
  return `${name} is taken${time} on ${day}. Please choose another place or time.`
}

/**
 * Carries `checkedinby` and `terminated` over by day. A single reservation also keeps its original
 * date, which links refer to.
 */
function keepWhatHappened(reservation: Reservation, existing: Reservation) {
  const isSingle = existing.occurrences.length === 1 && reservation.occurrences.length === 1
  // Both sides are read in the old zone, so a change of zone alone doesn't assign an occurrence to
  // a different day.
  const dayOf = ({ date }: Occurrence) => startOfDay(toClock(date, existing.zone))
  for (const occurrence of reservation.occurrences) {
    // Two single reservations belong together whatever their days. In a series, an occurrence on a
    // day that had none before starts without a history.
    const old = isSingle
      ? existing.occurrences[0]
      : existing.occurrences.find((other) => dayOf(other) === dayOf(occurrence))
    if (!old) continue
    occurrence.checkedinby = old.checkedinby
    occurrence.terminated = old.terminated
    // Moved from Tuesday to Wednesday, a single reservation keeps Tuesday as its `date` and is
    // still found by it.
    if (isSingle) occurrence.date = old.date
  }
}
