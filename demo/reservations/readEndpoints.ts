import { RESERVATION_TYPE_FLAGS } from '@/core/codes'
import { DAY, HOUR, overlaps, startOfDay } from '../dates'
import { notFound, type Call, type Endpoints } from '../endpoint'
import { plainLetters } from '../plainLetters'
import { toClock, toInstant, zoneOf } from '../zones'
import type { Occurrence, Reservation } from './book'
import { occurrenceRecord, seriesRecord, type Reader } from './occurrenceRecord'

export const reservationReads: Endpoints = {
  'webapi/reservations/loadreservationoccurrences': (call) => {
    const { body, organisation, person } = call
    const { from, to } = spanOf(call)
    const places = body.numbers('locationids')
    const all = body.flag('showonlymyreservations')
      ? organisation.book.ofPeople([person.id], from, to)
      : occurrencesAt(call, places, from, to)
    const found = all.filter(
      ({ details }) => !places.length || details.locations.some((id) => places.includes(id)),
    )
    const shown = found.filter(
      ({ details }) =>
        body.flag('includeexternalreservations') ||
        body.flag('showonlymyreservations') ||
        !(details.reservationtype & RESERVATION_TYPE_FLAGS.EXTERNAL),
    )
    const listed = shown.filter((occurrence) => isOfThese(occurrence, from, to))
    return limit(listed, call).map((occurrence) => occurrenceRecord(occurrence, readerOf(call)))
  },

  'webapi/reservations/loadreservationoccurrence': (call) => {
    const { body } = call
    const reservation = findReservation(call, body.text('reservationid'))
    // The year 1 stands for the whole series, 1970 for a link that names no date.
    if (Date.parse(body.text('occurrencedate')) < Date.UTC(1900))
      return seriesRecord(reservation, readerOf(call))
    const date = body.time('occurrencedate')
    return occurrenceRecord(occurrenceOn(reservation, date, [zoneOf(call)]), readerOf(call))
  },

  'webapi/reservations/loadopenreservationcards': (call) => {
    const { body, organisation, person } = call
    const { from, to } = spanOf(call)
    const buildings = body.numbers('buildingids')
    const { places } = organisation
    return organisation.book
      .between(from, to)
      .filter(({ details, terminated }) => {
        const isOpen = (details.reservationtype & RESERVATION_TYPE_FLAGS.OPEN) !== 0
        const isIn = details.attendees.some(({ userid }) => userid === person.id)
        const isHere = places
          .some(details.locations)
          .some(({ pids }) => pids.some((id) => buildings.includes(id)))
        return isOpen && !isIn && !terminated && (isHere || !buildings.length)
      })
      .map((occurrence) => occurrenceRecord(occurrence, readerOf(call)))
  },

  'webapi/Reservations/SearchReservations': (call) => {
    const { body, organisation, person } = call
    // It searches whole days, whatever time of day the request names.
    const { from, to } = spanOf(call, startOfDay(body.time('date')))
    const search = plainLetters(body.text('searchcriteria'))
    const all = body.flag('searchmyreservations')
      ? organisation.book.ofPeople([person.id], from, to)
      : organisation.book.between(from, to)
    return all
      .map((occurrence) => occurrenceRecord(occurrence, readerOf(call)))
      .filter((record) => {
        const { subject, notes, locations, attendees } = record
        const places = organisation.places.some(locations).map(({ name }) => name)
        const people = attendees.map(({ user }) => user?.name)
        return plainLetters([subject, notes, ...places, ...people].join(' ')).includes(search)
      })
      .slice(0, 200)
  },
}

export function readerOf(call: Call): Reader {
  const { organisation, person, url } = call
  return { organisation, person, zone: zoneOf(call), origin: url.origin }
}

/** The days that a request asks for, as instants. */
export function spanOf(call: Call, date = call.body.time('date')) {
  const { body, session } = call
  const from = toInstant(date, zoneOf(call))
  // Add the days in the session's wall-clock time, since a day may have 23 or 25 hours.
  const days = Math.min(Math.max(1, body.number('range')), 400)
  return { from, to: toInstant(toClock(from, session.zone) + days * DAY, session.zone) }
}

/** Counts a permanent booking by its midpoint, so that it shows once a day in any time zone. */
function isOfThese({ start, end, details }: Occurrence, from: number, to: number) {
  const middle = (start + end) / 2
  return (
    !(details.reservationtype & RESERVATION_TYPE_FLAGS.PERMANENT) || (middle >= from && middle < to)
  )
}

function occurrencesAt({ organisation }: Call, places: number[], from: number, to: number) {
  const { book } = organisation
  if (!places.length) return book.between(from, to)
  return [...new Set(book.holders(places, from, to).map(({ occurrence }) => occurrence))]
}

/** Keeps at most `maxperday` per day and, with `limitoverlaps`, drops overlapping occurrences. */
function limit(occurrences: Occurrence[], { body }: Call) {
  const maxPerDay = body.number('maxperday') || Infinity
  const counts = new Map<number, number>()
  const kept: Occurrence[] = []
  for (const occurrence of occurrences) {
    const day = Math.floor(occurrence.start / DAY)
    const count = counts.get(day) ?? 0
    const { start, end } = occurrence
    const isCovered =
      body.flag('limitoverlaps') &&
      kept.some((other) => overlaps(start, end, other.start, other.end))
    if (count >= maxPerDay || isCovered) continue
    counts.set(day, count + 1)
    kept.push(occurrence)
  }
  return kept
}

export function findReservation({ organisation }: Call, id: string) {
  const reservation = organisation.book.get(id)
  if (!reservation) throw notFound('This reservation doesn’t exist any more.')
  return reservation
}

/**
 * Finds an occurrence by its original start, given as a wall-clock time in one of `zones`, the
 * reservation's own zone or UTC.
 */
export function occurrenceOn(reservation: Reservation, reading: number, zones: string[]) {
  if (!reading) return nextOccurrence(reservation)
  const dates = [...zones, reservation.zone, 'UTC'].map((zone) => toInstant(reading, zone))
  const exact = reservation.occurrences.find(({ date }) => dates.includes(date))
  return exact ?? nearestOccurrence(reservation, dates[0] ?? reading)
}

/** For links without a date: the current or next occurrence, or else the last. */
export function nextOccurrence({ occurrences }: Reservation) {
  const next = occurrences.find(({ end }) => end > Date.now()) ?? occurrences.at(-1)
  if (!next) throw notFound('This reservation doesn’t exist any more.')
  return next
}

function nearestOccurrence({ occurrences }: Reservation, date: number): Occurrence {
  const distance = (occurrence: Occurrence) => Math.abs(occurrence.date - date)
  const [first, ...rest] = occurrences
  if (!first) throw notFound('This reservation doesn’t exist any more.')
  const nearest = rest.reduce(
    (best, next) => (distance(next) < distance(best) ? next : best),
    first,
  )
  // If a series has no occurrence on this day, don't return one from a neighbouring day.
  if (occurrences.length > 1 && distance(nearest) >= 15 * HOUR) {
    throw notFound('This occurrence doesn’t exist any more.')
  }
  return nearest
}
