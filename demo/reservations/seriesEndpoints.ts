import { RECURRENCE_TYPES } from '@/core/codes'
import { toWire } from '../dates'
import type { Call, Endpoints } from '../endpoint'
import { toClock } from '../zones'
import { findVisible } from './actions'
import { recurrenceRecord } from './occurrenceRecord'
import { readerOf } from './readEndpoints'
import { describeRecurrence, isSeries } from './recurrence'
import { conflictsOf, readDraft } from './saving'

/** What a series would be like before it is saved. */
export const seriesEndpoints: Endpoints = {
  'Services/ReservationsWS.svc/GetReccurrenceInstances': (call) => {
    const { reservation } = readDraft(call)
    const { zone, occurrences } = reservation
    return occurrences.map(({ date, start, end, details }) => ({
      occurrenceDate: toWire(toClock(date, zone)),
      startDate: toWire(toClock(start, zone)),
      endDate: toWire(toClock(end, zone)),
      locations: details.locations,
      preparationTime: details.preparation,
      cleanupTime: details.cleanup,
      skip: false,
    }))
  },
  // These two are asked by administrators' scripts.
  'Services/ReservationsWS.svc/GetRecurrenceDates': startsOf,
  'Services/ReservationsWS.svc/GetRecurrenceLastDate': (call) => startsOf(call).at(-1) ?? toWire(0),
  'Services/ReservationsWS.svc/CheckConflicts': (call) =>
    conflictsOf(call, readDraft(call)).map(({ wanted, taken }) => ({
      locationID: taken.place,
      occurrenceDate: toWire(toClock(wanted.date, wanted.reservation.zone)),
    })),
  'Services/ReservationsWS.svc/GetRecurrenceSummary': (call) => {
    const { reservation } = readDraft(call)
    const { zone, occurrences, recurrence } = reservation
    const clock = (instant = 0) => toWire(instant && toClock(instant, zone))
    return {
      start: clock(occurrences[0]?.start),
      description: describeRecurrence(recurrence),
      endby: clock(occurrences.at(-1)?.start),
      endafter: occurrences.length,
    }
  },
  'Services/ReservationsWS.svc/GetOccurrence2': (call) => {
    const occurrence = findVisible(call)
    const { zone, recurrence, id } = occurrence.reservation
    const isWhole = !call.body.time('occurrenceDate')
    return {
      occurrence: {
        reservationId: id,
        occurrenceDate: toWire(toClock(occurrence.date, zone)),
        startDate: toWire(toClock(occurrence.start, zone)),
        endDate: toWire(toClock(occurrence.end, zone)),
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

function startsOf(call: Call) {
  const { zone, occurrences } = readDraft(call).reservation
  return occurrences.map(({ start }) => toWire(toClock(start, zone)))
}
