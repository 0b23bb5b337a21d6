/*
 * Describes reservations to the client, either drafts that come with the request or stored
 * occurrences. The draft handlers get a fully expanded reservation from `readDraft` and report its
 * dates, conflicts or pattern; the others look up an occurrence with `findVisible`. Instants are
 * sent as local times in the reservation's zone, not the caller's.
 */
import { RECURRENCE_RANGES, RECURRENCE_TYPES } from '@/core/codes'
import { toWire } from '../dates'
import type { Call, Endpoints } from '../endpoint'
import { toClock } from '../zones'
import { findVisible } from './actions'
import { recurrenceRecord } from './occurrenceRecord'
import { readerOf } from './readEndpoints'
import { describePattern, isSeries } from './recurrence'
import { conflictsOf, readDraft } from './saving'

/** Previews of an unsaved series, and reads of single occurrences. */
export const seriesEndpoints: Endpoints = {
  'Services/ReservationsWS.svc/GetReccurrenceInstances': (call) => {
    const { reservation } = readDraft(call)
    const { zone, occurrences, skipped } = reservation
    const clock = (instant: number) => toWire(toClock(instant, zone))
    // Skipped days are kept in a list of their own, so they are merged back in and flagged below
    // by identity. Sorting goes by `date`, the slot in the series, because an exception can move
    // `start` but leaves `date` alone.
    return [...occurrences, ...skipped]
      .toSorted((a, b) => a.date - b.date)
      .map((occurrence) => {
        const { locations, preparation, cleanup } = occurrence.details
        return {
          occurrenceDate: clock(occurrence.date),
          startDate: clock(occurrence.start),
          endDate: clock(occurrence.end),
          locations,
          preparationTime: preparation,
          cleanupTime: cleanup,
          custompreparationtime: preparation,
          customcleanuptime: cleanup,
          skip: skipped.includes(occurrence),
        }
      })
  },
  // These two are called by administrators' scripts.
  'Services/ReservationsWS.svc/GetRecurrenceDates': startsOf,
  'Services/ReservationsWS.svc/GetRecurrenceLastDate': (call) => startsOf(call).at(-1) ?? toWire(0),
  'Services/ReservationsWS.svc/CheckConflicts': (call) =>
    conflictsOf(call, readDraft(call)).map(({ wanted, taken }) => ({
      locationID: taken.place,
      occurrenceDate: toWire(toClock(wanted.date, wanted.reservation.zone)),
    })),
  'Services/ReservationsWS.svc/GetRecurrenceSummary': (call) => {
    const { reservation } = readDraft(call)
    // `first` is set even if the pattern yields no days, as `createReservation` then falls back to
    // the booking's own times. That is why the start depends on `occurrences` and is null when
    // none take place.
    const { zone, occurrences, recurrence, first } = reservation
    const { range, endby, endafter } = recurrence
    return {
      start: occurrences.length ? toWire(toClock(first.start, zone)) : null,
      description: describePattern(recurrence),
      endby: range === RECURRENCE_RANGES.END_BY ? toWire(endby) : null,
      endafter: range === RECURRENCE_RANGES.END_AFTER ? endafter : null,
    }
  },
  /** Called by the phone's background script, to check whether the user has arrived. */
  'Services/ReservationsWS.svc/GetOccurrence': (call) => {
    const { reservation, date, details } = findVisible(call)
    const { places } = call.organisation
    return {
      id: reservation.id,
      occurrence: {
        occurrenceDate: toWire(toClock(date, reservation.zone)),
        locations: places.some(details.locations).map((place) => {
          // A place without a building or address leaves both values undefined, and JSON then
          // drops them from `coords`.
          const { lat, lng } = places.buildingOf(place)?.address ?? {}
          return { location: { id: place.id, name: place.name, coords: { lat, lng } } }
        }),
      },
    }
  },
  'Services/ReservationsWS.svc/GetOccurrence2': (call) => {
    const occurrence = findVisible(call)
    const { zone, recurrence, id, first } = occurrence.reservation
    // A series asked for without an occurrence date is answered as a whole, with the times of its
    // first slot before any exception. With a date, the answer has that occurrence's own times,
    // and its recurrence type is overridden with OCCURRENCE. A single reservation keeps the type
    // it has.
    const isWhole = isSeries(recurrence) && !call.body.time('occurrenceDate')
    const { date, start, end } = isWhole ? { date: first.start, ...first } : occurrence
    return {
      occurrence: {
        reservationId: id,
        occurrenceDate: toWire(toClock(date, zone)),
        startDate: toWire(toClock(start, zone)),
        endDate: toWire(toClock(end, zone)),
        subject: occurrence.details.subject,
        locations: occurrence.details.locations,
      },
      recurrence: {
        ...recurrenceRecord(occurrence.reservation, readerOf(call)),
        ...(!isWhole && isSeries(recurrence) && { recurrencetype: RECURRENCE_TYPES.OCCURRENCE }),
      },
    }
  },
}

/**
 * Skipped days are missing from the result, and a moved occurrence appears with its new start.
 */
function startsOf(call: Call) {
  const { zone, occurrences } = readDraft(call).reservation
  return occurrences.map(({ start }) => toWire(toClock(start, zone)))
}
