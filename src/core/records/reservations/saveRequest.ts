import {
  ATTENDEE_RESPONSE_TYPE,
  ATTENDEE_TYPE,
  FIELD_DATATYPES,
  RECURRENCE_TYPES,
  type AttendeeType,
} from '@/core/codes'
import type { Instant } from '@/core/dates/clocks'
import {
  convertDateToASPNET,
  isReadingOf,
  parseServerDate,
  readZoneClock,
  zonedWallClockToUtc,
} from '@/core/dates/dates'
import { personZone, zoneOfCode } from '@/core/dates/personZone'
import type { Attendee } from '../people/attendee'
import type { ReservationRecurrence } from './recurrence'
import type { FieldValue, ReservationException, ReservationOccurrence } from './reservation'

export type Save6Request = ReturnType<typeof buildSave6Request>

/** The body with which a reservation is saved, checked for conflicts or listed as a series. */
export function buildSave6Request(occurrence: ReservationOccurrence) {
  const { attendees, reservationrecurrence: recurrence, exceptions, id, timezone } = occurrence
  const isSeries = recurrence && recurrence.recurrencetype !== RECURRENCE_TYPES.OCCURRENCE
  return {
    fields: JSON.stringify(fieldsByName(occurrence.fieldvalues)),
    locations: occurrence.locations,
    services: occurrence.services,
    categories: occurrence.categories,
    notes: occurrence.notes,
    // The occurrence date is sent only when a single occurrence of a series is saved.
    occurrenceDate: wireTime(
      isSeries ? '' : occurrence.occurrencedate,
      occurrence.utcoccurrencedate,
      timezone,
    ),
    startDate: wireTime(occurrence.startdate, occurrence.utcstartdate, timezone),
    endDate: wireTime(occurrence.enddate, occurrence.utcenddate, timezone),
    preparationTime: occurrence.custompreparationtime,
    cleanupTime: occurrence.customcleanuptime,
    customcleanuptime: occurrence.customcleanuptime,
    custompreparationtime: occurrence.custompreparationtime,
    orders: occurrence.orders.map((order) =>
      order.servingtimedate
        ? { ...order, servingtimedate: convertDateToASPNET(order.servingtimedate) }
        : order,
    ),
    subject: occurrence.subject,
    exceptions: exceptions.length
      ? exceptions.map((exception) => exceptionRequest(exception, id))
      : undefined,
    ...(id ? { reservationId: id } : {}),
    showTimeAsFree: occurrence.showtimeasfree ?? false,
    reservationType: occurrence.reservationtype,
    privacy: occurrence.privacy,
    hosts: attendeeIdsByType(attendees, ATTENDEE_TYPE.HOST),
    requiredAttendees: attendeeIdsByType(attendees, ATTENDEE_TYPE.REQUIRED),
    optionalAttendees: attendeeIdsByType(attendees, ATTENDEE_TYPE.OPTIONAL),
    acceptedAttendees: idsOf(
      attendees.filter(
        (attendee) => attendee.newestresponsetype === ATTENDEE_RESPONSE_TYPE.ACCEPTED,
      ),
    ),
    attendeeLocations: attendees.map((attendee) => ({
      userid: attendee.userid,
      locationid: attendee.locationid,
      physicallocation: attendee.physicallocation,
      attendeetype: attendee.attendeetype,
      collabgroups: attendee.collabgroups,
      directassign: attendee.directassign,
    })),
    ...(recurrence ? recurrenceRequest(recurrence) : {}),
  }
}

export function buildSave6RequestWithTimezone(occurrence: ReservationOccurrence) {
  return { ...buildSave6Request(occurrence), timezone: occurrence.timezone }
}

/**
 * Formats a wall-clock time from its instant, because a `Date` can't hold an hour that the device's
 * zone skips. A time that was changed without its instant, as scripts do, is sent as it is.
 */
function wireTime(clock: Date | '', instant: Instant | null, timezone: string | null) {
  if (!clock || !instant) return convertDateToASPNET(clock)
  const zone = zoneOfCode(timezone)
  return isReadingOf(clock, instant, zone)
    ? `/Date(${readZoneClock(instant.getTime(), zone)})/`
    : convertDateToASPNET(clock)
}

export function attendeeIdsByType(attendees: readonly Attendee[], type: AttendeeType): number[] {
  return idsOf(attendees.filter((attendee) => attendee.attendeetype === type))
}

function idsOf(attendees: readonly Attendee[]): number[] {
  return attendees.flatMap(({ userid }) => userid || [])
}

function exceptionRequest(exception: ReservationException, reservationId: string) {
  const { customcleanuptime, custompreparationtime } = exception
  return {
    cleanupTime: customcleanuptime,
    preparationTime: custompreparationtime,
    skip: exception.skip,
    customcleanuptime,
    custompreparationtime,
    occurrenceDate: convertDateToASPNET(exception.occurrenceDate),
    startDate: convertDateToASPNET(exception.startDate),
    endDate: convertDateToASPNET(exception.endDate),
    locations: exception.locations?.map((entry) => (typeof entry === 'object' ? entry.id : entry)),
    ...(reservationId ? { reservationId } : {}),
  }
}

function recurrenceRequest(recurrence: ReservationRecurrence) {
  return {
    endby: convertDateToASPNET(recurrence.endby),
    firstdayofweek: recurrence.firstdayofweek,
    week: recurrence.week,
    weekday: recurrence.weekday,
    month: recurrence.month,
    frequency: recurrence.frequency,
    day: recurrence.day,
    pattern: recurrence.pattern,
    recurrencetype: recurrence.recurrencetype,
    range: recurrence.range,
    endafter: recurrence.endafter,
    repeatonmonday: recurrence.repeatonmonday,
    repeatontuesday: recurrence.repeatontuesday,
    repeatonwednesday: recurrence.repeatonwednesday,
    repeatonthursday: recurrence.repeatonthursday,
    repeatonfriday: recurrence.repeatonfriday,
    repeatonsaturday: recurrence.repeatonsaturday,
    repeatonsunday: recurrence.repeatonsunday,
  }
}

function fieldsByName(values: readonly FieldValue[]): Record<string, unknown> {
  return Object.fromEntries(
    // A value whose field the settings don't know has no name to be sent under.
    values.flatMap((entry) => (entry.fieldname ? [[entry.fieldname, fieldRequest(entry)]] : [])),
  )
}

function fieldRequest({ datatype, value }: FieldValue): unknown {
  switch (datatype) {
    case FIELD_DATATYPES.BITWISE:
      if (!Array.isArray(value)) return value
      return value.length ? value.reduce<number>((sum, bit) => sum + Number(bit), 0) : null
    case FIELD_DATATYPES.DATETIME:
    case FIELD_DATATYPES.DATE:
    case FIELD_DATATYPES.TIME:
      return instantText(value)
    case FIELD_DATATYPES.TEXT:
    case FIELD_DATATYPES.PASSWORD:
    case FIELD_DATATYPES.MEMO:
      return value === '' ? null : value
    case FIELD_DATATYPES.LOCATION_DRILLDOWN:
    case FIELD_DATATYPES.IMAGES:
    case FIELD_DATATYPES.PUBLIC_USERS:
      return Array.isArray(value) && !value.length ? null : value
    case FIELD_DATATYPES.SLIDER:
      return value || null
    default:
      return value
  }
}

/**
 * Date fields hold wall-clock times and are sent as instants in the user's zone. Using the device's
 * zone would shift them with each save from abroad.
 */
function instantText(value: unknown): string | null {
  const date = typeof value === 'string' ? parseServerDate(value) : value
  if (!(date instanceof Date) || Number.isNaN(date.getTime())) return null
  return zonedWallClockToUtc(date, personZone()).toISOString()
}
