import { MIN_DATE } from '../codes'
import type { Instant } from '../dates/clocks'
import {
  adjustReservationToTimezone,
  instantInZone,
  parseServerDate,
  toServerIsoString,
  toZoneWallClock,
} from '../dates/dates'
import { personZone } from '../dates/personZone'
import { host } from '../host'
import { inSlices } from '../inSlices'
import { rowsOf, withLists } from '../records/lists'
import type { RecurrenceRecord } from '../records/reservations/recurrence'
import {
  normaliseReservationDates,
  spanPermanentReservationOverDay,
  toTrackedReservation,
  type FieldDefinition,
  type ReservationOccurrence,
  type ReservationRecord,
} from '../records/reservations/reservation'
import {
  CONTEXT_VALUES,
  delegateAuthHeader,
  HTTP_HEADERS,
  NoAnswerError,
  service,
  webapi,
  type HeaderRecord,
} from '../server/transport'
import { withWireDate, type OccurrenceKey } from './occurrenceKey'

/** An occurrence as the server sends it, with dates as strings. */
export type SentOccurrence = ReservationRecord<string>

export interface OccurrencesRequest {
  /** A wall clock, as `toServerIsoString` writes it. */
  date: string
  /** Days. */
  range: number
  locationids: number[]
  /** 0: no limit. */
  maxperday: number
  limitoverlaps: boolean
  showonlymyreservations: boolean
  includeexternalreservations?: boolean
}

export interface OccurrenceRequest {
  reservationid: string
  /** `MIN_DATE` asks for the whole series; without a date it is the next one. */
  occurrencedate?: string
  /** Without one, the dates are those of the reservation's zone. */
  timezone?: string
}

const publicContext = { [HTTP_HEADERS.ORVANTA]: CONTEXT_VALUES.VX3_PUBLIC }

/**
 * The reservations of one or more days. `request.date` and the returned dates are wall-clock times
 * in `zone` (default: the device's); the instants are in the `utc…` fields.
 */
export async function loadReservationOccurrences(
  request: OccurrencesRequest,
  headers?: HeaderRecord,
  fields?: FieldDefinition[] | Promise<FieldDefinition[]>,
  zone = host().authkit().device_tz_iana,
): Promise<ReservationOccurrence[]> {
  const day = parseServerDate(request.date)
  const reading = webapi<SentOccurrence[]>(
    'webapi/reservations/loadreservationoccurrences',
    { ...request, date: toServerIsoString(instantInZone(day, zone), true), timezone: 'UTC' },
    headers,
  )
  const [rows, definitions] = await Promise.all([reading, fields])
  // An empty response body must not look like a day without reservations.
  if (!Array.isArray(rows)) throw new NoAnswerError(200)
  return inSlices(rows, (row) => {
    const occurrence = adjustReservationToTimezone(normaliseReservationDates(row, true), zone)
    occurrence.timezone ||= host().authkit().timezone
    return toTrackedReservation(spanPermanentReservationOverDay(occurrence, day, zone), definitions)
  })
}

export async function loadReservationOccurrence(
  request: OccurrenceRequest,
): Promise<ReservationOccurrence | null> {
  const isShifted = !request.timezone
  const { occurrencedate } = request
  const sent = isShifted
    ? {
        ...request,
        occurrencedate:
          !occurrencedate || occurrencedate === MIN_DATE
            ? occurrencedate
            : toInstant(occurrencedate),
        timezone: 'UTC',
      }
    : request
  const row = await webapi<SentOccurrence | null | undefined>(
    'webapi/reservations/loadreservationoccurrence',
    sent,
    delegateAuthHeader(),
  )
  if (!row) return null
  const { timezone, device_tz_iana } = host().authkit()
  const { fields, tz_map } = host().settings()
  const occurrence = normaliseReservationDates(row, isShifted)
  occurrence.timezone ||= timezone
  if (isShifted) {
    adjustReservationToTimezone(occurrence, tz_map[occurrence.timezone ?? ''] || device_tz_iana)
  }
  return toTrackedReservation(occurrence, fields)
}

/** Open reservations, for anyone to join. */
export async function loadOpenReservationCards(request: {
  buildingids: number[]
  range: number
  date: string
  timezone: string
}) {
  const path = 'webapi/reservations/loadopenreservationcards'
  const rows = await webapi<SentOccurrence[] | undefined>(path, request, delegateAuthHeader())
  return rowsOf(rows ?? null).map((row) =>
    normaliseReservationDates(withLists(row, 'locations'), request.timezone === 'UTC'),
  )
}

/** By subject, notes, people and places. */
export async function searchReservations({
  from,
  ...request
}: {
  from: Instant
  /** Days. */
  range: number
  searchcriteria: string
  searchmyreservations: boolean
}): Promise<ReservationOccurrence[]> {
  // This endpoint uses wall-clock times in the user's zone, and returns no instants.
  const zone = personZone()
  const rows = await webapi<SentOccurrence[] | undefined>(
    'webapi/Reservations/SearchReservations',
    { date: toServerIsoString(toZoneWallClock(from, zone)), ...request },
    publicContext,
  )
  const { fields } = host().settings()
  return (rows ?? []).map((row) => {
    const record = normaliseReservationDates(row)
    const { startdate, enddate, earliestcheckin, occurrencedate } = record
    const isDated = occurrencedate && row.occurrencedate !== MIN_DATE
    return toTrackedReservation(
      {
        ...record,
        utcstartdate: instantInZone(startdate, zone),
        utcenddate: instantInZone(enddate, zone),
        utcearliestcheckin: earliestcheckin && instantInZone(earliestcheckin, zone),
        utcoccurrencedate: isDated ? instantInZone(occurrencedate, zone) : null,
      },
      fields,
    )
  })
}

export function loadReservationSuggestions(request: {
  resourcetypeids: number[]
  startdate: string
  enddate: string
  buildingids: number[]
  people: { userids: number[]; collabgroups: number[] }
}) {
  return webapi<{
    suggestions: {
      suggestionid: string
      id?: string
      reservationsuggestion: SentOccurrence
      nearby?: { userid: number; locationid: number }[]
    }[]
  }>('webapi/reporting/do/quickdaysuggestions', request, publicContext)
}

export function getReservationSummary(occurrence: OccurrenceKey) {
  return service<{ metaData: { htmloutput: string } }>(
    'Services/ReservationsWS.svc/GetOccurrenceHtmlSummary',
    withWireDate(occurrence),
  )
}

export function getOccurrence(body: OccurrenceKey & { occurrenceId?: number | string | null }) {
  return service<{
    occurrence: { startDate: string; endDate: string }
    recurrence: RecurrenceRecord<string>
  }>('Services/ReservationsWS.svc/GetOccurrence2', withWireDate(body))
}

/** Converts a wall-clock ISO string, read in the device's zone, to a UTC ISO string. */
function toInstant(date: string) {
  return toServerIsoString(parseServerDate(date), true)
}
