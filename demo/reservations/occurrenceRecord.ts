/*
 * Turns stored reservations and occurrences into the flat records that a client receives, with
 * times converted to the reader's zone and details blanked for people who may not see them. One
 * occurrence gets its details first and then its own times; a whole series picks a representative
 * occurrence, sends it through the same path and then overrides the fields that belong to a single
 * date. The reader is handed down through each step, because the zone, the visibility check and
 * the attendees' user data all depend on it. The stored objects are copied, not changed.
 */
import { MIN_DATE, PRIVACY_LEVELS, RECURRENCE_TYPES, RESERVATION_TYPE_FLAGS } from '@/core/codes'
import { REPEAT_ON_KEYS } from '@/core/dates/weekdays'
import { MINUTE, toIso, toWire } from '../dates'
import type { Organisation } from '../organisation'
import type { Person } from '../people/people'
import { lightPerson } from '../people/personRecord'
import { services, SERVICE } from '../settings/services'
import { toClock, toInstant } from '../zones'
import type { Attendee, Details, Occurrence, Order, Reservation } from './book'
import { isSeries } from './recurrence'

/** Check-in opens this long before the start. */
export const CHECK_IN_LEAD = 15 * MINUTE

/** The user and the time zone that a record is made for. */
export interface Reader {
  organisation: Organisation
  person: Person
  /** A zone code: the record holds wall-clock times of that zone. "UTC" gives true instants. */
  zone: string
  origin: string
}

/**
 * For a series, `date` is the original start and `start` the present one, so a meeting moved from
 * 09:00 to 09:15 becomes an exception. A single reservation isn't one, even after a move. A start
 * at 10:00 gives an earliest check-in of 09:45.
 */
export function occurrenceRecord(occurrence: Occurrence, reader: Reader) {
  const { reservation, date, start, end, checkedinby, terminated } = occurrence
  const { recurrence } = reservation
  return {
    ...detailsRecord(occurrence.details, reservation, reader),
    occurrencedate: time(date, reader),
    startdate: time(start, reader),
    enddate: time(end, reader),
    earliestcheckin: time(start - CHECK_IN_LEAD, reader),
    checkedinby,
    terminated,
    isexception: isSeries(recurrence) && start !== date,
    ...(isSeries(recurrence) && {
      reservationrecurrence: {
        ...recurrenceRecord(reservation, reader),
        recurrencetype: RECURRENCE_TYPES.OCCURRENCE,
      },
    }),
  }
}

/** The record of a whole series: the first occurrence's times, plus a list of exceptions. */
export function seriesRecord(reservation: Reservation, reader: Reader) {
  const { occurrences, skipped, zone, first, recurrence } = reservation
  const [typical] = occurrences
  // Without a remaining occurrence there are no times or details to show, so callers get undefined
  // instead of a record.
  if (!typical) return undefined
  const common = commonDetails(reservation) ?? typical.details
  const clock = (instant: number) => toClock(instant, zone)
  // Lengths are compared in wall-clock time. A booking from 22:00 to 06:00 counts as 8 hours even
  // in the night when the clocks change, so it doesn't become an exception then.
  const length = clock(first.end) - clock(first.start)

  /** Whether an occurrence takes place at another time or place than its series. */
  function differs({ details, date, start, end }: Occurrence) {
    // The text comparison depends on order: locations [1, 2] and [2, 1] count as different.
    const arrangement = ({ locations, preparation, cleanup }: Details) =>
      JSON.stringify([locations, preparation, cleanup])
    return (
      start !== date ||
      clock(end) - clock(start) !== length ||
      arrangement(details) !== arrangement(common)
    )
  }
  // Exception times stay in the reservation's own zone, whereas the other times of the record use
  // the reader's zone.
  const exception = (occurrence: Occurrence) => ({
    reservationId: reservation.id,
    occurrenceDate: toWire(clock(occurrence.date)),
    startDate: toWire(clock(occurrence.start)),
    endDate: toWire(clock(occurrence.end)),
    locations: occurrence.details.locations,
    custompreparationtime: occurrence.details.preparation,
    customcleanuptime: occurrence.details.cleanup,
    skip: skipped.includes(occurrence),
  })
  // The first remaining occurrence may itself have been moved or edited, so a series takes its
  // times from `first` and its details from the majority.
  const whole = isSeries(recurrence) ? { ...typical, ...first, details: common } : typical
  return {
    ...occurrenceRecord(whole, reader),
    occurrencedate: MIN_DATE,
    isexception: false,
    reservationrecurrence: recurrenceRecord(reservation, reader),
    exceptions: isSeries(recurrence)
      ? [...occurrences.filter(differs), ...skipped]
          .toSorted((a, b) => a.date - b.date)
          .map(exception)
      : [],
  }
}

/** The details object that most occurrences share. */
function commonDetails({ occurrences }: Reservation) {
  // The map counts by object identity: two details objects with equal contents are counted apart.
  const counts = new Map<Details, number>()
  for (const { details } of occurrences) counts.set(details, (counts.get(details) ?? 0) + 1)
  // The sort is stable, so in a tie the details met first win. No occurrences give undefined.
  return [...counts].toSorted(([, a], [, b]) => b - a)[0]?.[0]
}

function time(instant: number, { zone }: Reader) {
  return toIso(toClock(instant, zone))
}

function detailsRecord(details: Details, { id, zone }: Reservation, reader: Reader) {
  // What stays in `rest` also reaches readers who may not see the reservation. A private field
  // added to Details has to be taken out here or blanked below.
  const { subject, notes, attendees, preparation, cleanup, orders, ...rest } = details
  const isFromOutside =
    rest.locations.length > 0 && (rest.reservationtype & RESERVATION_TYPE_FLAGS.EXTERNAL) !== 0
  const common = {
    // A place booked through an external calendar has no reservation id.
    id: isFromOutside ? '' : id,
    ...rest,
    timezone: zone,
    custompreparationtime: preparation,
    customcleanuptime: cleanup,
    checkinenabled: details.locations.length > 0,
    inconflict: false,
  }
  if (!maySee(details, reader.person)) {
    return {
      ...common,
      subject: 'Private',
      notes: '',
      attendees: [],
      orders: [],
      fieldvalues: {},
      joinonlinemeetingurl: [],
      isanonymous: true,
    }
  }
  return {
    ...common,
    subject,
    notes,
    isanonymous: false,
    attendees: attendees.map((attendee) => attendeeRecord(attendee, reader)),
    orders: orders.map((order) => orderRecord(order, reader)),
    joinonlinemeetingurl: joinAddresses(id, details),
  }
}

/** A "me only" reservation is visible only to its attendees. */
export function maySee({ privacy, attendees }: Details, { id }: Person) {
  return privacy !== PRIVACY_LEVELS.ME_ONLY || attendees.some(({ userid }) => userid === id)
}

export function attendeeRecord(attendee: Attendee, { organisation, origin }: Reader) {
  const person = organisation.people.get(attendee.userid)
  return { ...attendee, user: person && lightPerson(person, organisation, origin) }
}

function orderRecord({ servingtimedate, ...order }: Order, reader: Reader) {
  // An order without a serving time is stored as 0 and goes out as the minimum date.
  return { ...order, servingtimedate: servingtimedate ? time(servingtimedate, reader) : MIN_DATE }
}

/**
 * The filter's `id` is a service's and hides the parameter there; the address uses the
 * reservation's id.
 */
function joinAddresses(id: string, { services: ordered }: Details) {
  return (
    services
      .filter(({ id, servicetype }) => servicetype === SERVICE.videoCall && ordered.includes(id))
      // Lower case, because the title is shown in "Join …".
      .map(({ name }) => ({ title: name.toLowerCase(), url: `https://meet.norvale.example/${id}` }))
  )
}

export function recurrenceRecord({ recurrence, zone }: Reservation, reader: Reader) {
  const { repeaton, endby, ...rest } = recurrence
  // Each bit becomes a named flag: 0b0010010 sets the keys at index 1 and 4 to true and the other
  // keys to false.
  const days = REPEAT_ON_KEYS.map((key, index) => [key, (repeaton & (1 << index)) !== 0])
  return {
    ...rest,
    ...Object.fromEntries(days),
    ...(endby && { endby: time(toInstant(endby, zone), reader) }),
  }
}
