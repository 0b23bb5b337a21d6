import type { Instant, WallClock } from '@/core/dates/clocks'
import { reactive } from 'vue'
import {
  ATTENDEE_TYPE,
  FIELD_DATATYPES,
  MIN_DATE,
  PRIVACY_LEVELS,
  RESERVATION_TYPE_FLAGS,
  type AttendeeType,
  type FieldDatatype,
  type PrivacyLevel,
} from '@/core/codes'
import { convertASPNETtoDate, instantInZone, localAsUtc, parseServerDate } from '@/core/dates/dates'
import { REPEAT_ON_KEYS } from '@/core/dates/weekdays'
import { Attendee, type AttendeeRecord } from '../people/attendee'
import type { LocationHierarchy } from '../places/location'
import { ReservationRecurrence, type RecurrenceRecord } from './recurrence'

/** A custom field of reservations, as the settings define it. */
export interface FieldDefinition {
  id: number
  fieldname: string
  datatype: FieldDatatype
  name?: string
  code?: string
  hint?: string
  range?: { min: number; max: number } | null
  source?: { id: number; text: string }[] | null
  enabled?: boolean
  /** The forms, groups and so on that the field is limited to; an empty list means no limit. */
  forms?: number[]
  groups?: number[]
  categories?: number[]
  locations?: number[]
  services?: number[]
  /** Also show the field when the reservation has no form, despite `forms`. */
  showWhenNoForm?: boolean
}

/** A field's definition with its value; only the value if the field is unknown. */
export type FieldValue = Partial<FieldDefinition> & { value: unknown }

export interface ServiceOrderItem {
  /** 0 for a new one. */
  serviceorderitemid: number
  serviceitemoptionid?: number
  quantity: number
  [field: string]: unknown
}

export interface ServiceOrder<D = Date> {
  /** -1 for a new one. */
  serviceorderid: number
  serviceid?: number
  orderitems: ServiceOrderItem[]
  /** One of `DELIVERY_LINKS`. */
  servingtimeoptions?: number
  /** Minutes after the start or before the end. */
  servingtime?: number
  /** When it is delivered at a fixed time. */
  servingtimedate?: D | null
  utcservingtimedate?: Date | null
  [field: string]: unknown
}

/** A changed or skipped occurrence of a series. */
export interface ReservationException<D = Date> {
  occurrenceDate: D
  startDate: D
  endDate: D
  skip?: boolean
  locations?: (number | { id: number })[]
  customcleanuptime?: number
  custompreparationtime?: number
  /** What differs from the series. */
  differences?: {
    locations?: { added: number[]; removed: number[] }
    [field: string]: unknown
  } | null
  locationsearches?: { searchid: string; locationid: number }[]
  [field: string]: unknown
}

export interface OnlineMeeting {
  title: string
  url: string
}

/** An occurrence as the server sends it; `D` is `string` until `normaliseReservationDates`. */
export interface ReservationRecord<D = Date> {
  id?: string
  approved?: boolean
  attendees?: AttendeeRecord[]
  categories?: number[]
  checkedinby?: number
  checkinenabled?: boolean
  checkinignored?: boolean
  customcleanuptime?: number
  custompreparationtime?: number
  deleted?: boolean
  earliestcheckin?: D | null
  utcearliestcheckin?: Date | null
  enddate: D
  utcenddate?: Date | null
  /** Keyed by field id in responses; an array in a plain copy of a record. */
  fieldvalues?: Record<string, unknown> | FieldValue[] | null
  isanonymous?: boolean
  isexception?: boolean
  joinonlinemeetingurl?: OnlineMeeting[]
  locations?: number[]
  notes?: string
  occurrencedate?: D | '' | null
  utcoccurrencedate?: Date | null
  orders?: ServiceOrder<D>[]
  privacy?: PrivacyLevel
  reservationrecurrence?: RecurrenceRecord<D> | null
  reservationtype?: number
  services?: (number | { id: number })[]
  showtimeasfree?: boolean
  startdate: D
  utcstartdate?: Date | null
  exceptions?: ReservationException<Date | string>[]
  subject?: string
  terminated?: boolean
  inconflict?: boolean
  timezone?: string | null
  requestid?: string | null
}

/** The names that some of the server's endpoints use instead. */
interface OtherNames {
  inConflict?: boolean
  timeZone?: string
  startDate?: Date
  endDate?: Date
  occurrenceDate?: Date
  skip?: boolean
}

/** One booking, or one date of a series. */
export class ReservationOccurrence {
  /** Empty until the reservation is saved. */
  id = ''
  approved = false
  attendees: Attendee[] = []
  categories: number[] = []
  /** Who checked in, 0 when nobody has. */
  checkedinby = 0
  checkinenabled = false
  checkinignored = false
  /** Minutes. */
  customcleanuptime = 0
  custompreparationtime = 0
  /** Taken out of its series. */
  deleted = false
  earliestcheckin = new Date(0)
  utcearliestcheckin: Date | null = null
  enddate: WallClock = new Date()
  utcenddate: Instant | null = null
  fieldvalues: FieldValue[] = []
  isanonymous = false
  /** Differs from the other dates of its series. */
  isexception = false
  joinonlinemeetingurl: OnlineMeeting[] = []
  locations: number[] = []
  notes = ''
  /** The instant of `MIN_DATE` stands for the whole series. */
  occurrencedate: Date | '' = ''
  utcoccurrencedate: Date | null = null
  orders: ServiceOrder[] = []
  privacy: PrivacyLevel = PRIVACY_LEVELS.PUBLIC
  reservationrecurrence: ReservationRecurrence | null = null
  /** Bits of `RESERVATION_TYPE_FLAGS`. */
  reservationtype = 0
  services: number[] = []
  showtimeasfree = false
  startdate: WallClock = new Date()
  utcstartdate: Instant | null = null
  exceptions: ReservationException[] = []
  subject = ''
  terminated = false
  inconflict = false
  /** The server's code of the zone whose clock the dates show. */
  timezone: string | null = null
  requestid: string | null = null
  /** Attached by the UI; cleared by the next merge. */
  declare locationHierarchy?: LocationHierarchy

  constructor(input: Partial<ReservationFields> & OtherNames = {}) {
    const given = {
      ...input,
      inconflict: input.inConflict || input.inconflict,
      timezone: input.timeZone || input.timezone,
      startdate: input.startDate || input.startdate,
      enddate: input.endDate || input.enddate,
      occurrencedate: input.occurrenceDate || input.occurrencedate,
      deleted: 'skip' in input ? input.skip : input.deleted,
    }
    for (const field of Object.keys(this)) {
      const value: unknown = Reflect.get(given, field)
      if (value != null) Reflect.set(this, field, value)
    }
  }

  get cleanupTime() {
    return this.customcleanuptime
  }

  get preparationTime() {
    return this.custompreparationtime
  }

  get hosts() {
    return attendeesOfType(this.attendees, ATTENDEE_TYPE.HOST).map((attendee) => ({
      ...attendee,
      attendeetype: ATTENDEE_TYPE.HOST,
    }))
  }

  get requiredattendees() {
    return attendeesOfType(this.attendees, ATTENDEE_TYPE.REQUIRED)
  }

  get optionalattendees() {
    return attendeesOfType(this.attendees, ATTENDEE_TYPE.OPTIONAL)
  }

  toJSON() {
    return reservationToJSON(this)
  }
}

type ReservationFields = Omit<
  ReservationOccurrence,
  'cleanupTime' | 'preparationTime' | 'hosts' | 'requiredattendees' | 'optionalattendees' | 'toJSON'
>

/** The attendees of one type in the short form that searches and scripts read. */
export function attendeesOfType(attendees: Attendee[], type: AttendeeType) {
  return attendees
    .filter((attendee) => attendee.attendeetype === type)
    .map(({ user, physicallocation, collabgroups, directassign, userid, locationid }) => ({
      email: user?.email,
      physicallocation,
      collabgroups,
      directassign,
      userid,
      ...(locationid ? { locationid } : {}),
    }))
}

/** Parses a response's dates: as true instants with `utc`, otherwise as wall-clock times. */
export function normaliseReservationDates(
  raw: ReservationRecord<string>,
  utc = false,
): ReservationRecord {
  const { earliestcheckin, occurrencedate, reservationrecurrence: recurrence, orders } = raw
  return {
    ...raw,
    startdate: parseServerDate(raw.startdate, utc),
    enddate: parseServerDate(raw.enddate, utc),
    earliestcheckin: earliestcheckin ? parseServerDate(earliestcheckin, utc) : null,
    occurrencedate: occurrencedate ? parseServerDate(occurrencedate, utc) : null,
    reservationrecurrence: recurrence && readRecurrenceDates(recurrence, utc),
    orders: orders?.map(({ servingtimedate, ...order }) =>
      servingtimedate && servingtimedate !== MIN_DATE
        ? { ...order, servingtimedate: parseServerDate(servingtimedate, utc) }
        : order,
    ),
  }
}

function readRecurrenceDates(raw: RecurrenceRecord<string>, utc: boolean): RecurrenceRecord {
  const { endby, lastDate, ...recurrence } = raw
  return {
    ...recurrence,
    ...(endby ? { endby: parseServerDate(endby, utc) } : {}),
    ...(lastDate ? { lastDate: parseServerDate(lastDate, utc) } : {}),
  }
}

/**
 * Makes a reactive record from a response with parsed dates, or from a plain copy of a record. It
 * shares no list with its source, so editing one doesn't change the other.
 */
export function toTrackedReservation(
  raw: ReservationRecord,
  fieldDefinitions?: readonly FieldDefinition[],
): ReservationOccurrence {
  const { attendees, services, orders, exceptions } = raw
  return reactive(
    new ReservationOccurrence({
      ...raw,
      occurrencedate: raw.occurrencedate ?? '',
      earliestcheckin: raw.earliestcheckin ?? undefined,
      reservationrecurrence: trackedRecurrence(raw),
      attendees: attendees?.map((attendee) =>
        attendee instanceof Attendee ? attendee : new Attendee(attendee),
      ),
      services: services?.map((service) => (typeof service === 'object' ? service.id : service)),
      categories: copyOf(raw.categories),
      joinonlinemeetingurl: copyOf(raw.joinonlinemeetingurl),
      locations: copyOf(raw.locations),
      fieldvalues: listFieldValues(raw.fieldvalues, fieldDefinitions),
      orders: orders?.map((order) => ({
        ...order,
        orderitems: (order.orderitems ?? []).map((item) => ({ ...item })),
      })),
      exceptions: exceptions?.map(trackedException),
    }),
  )
}

function copyOf<T>(list: readonly T[] | null | undefined): T[] {
  return [...(list ?? [])]
}

function trackedRecurrence(raw: ReservationRecord): ReservationRecurrence {
  const { reservationrecurrence: recurrence, enddate } = raw
  if (recurrence instanceof ReservationRecurrence) return recurrence
  if (recurrence) {
    const repeaton = REPEAT_ON_KEYS.reduce(
      (mask, key, weekday) => (recurrence[key] ? mask | (1 << weekday) : mask),
      0,
    )
    return new ReservationRecurrence({ repeaton, ...recurrence })
  }
  if (!enddate) return new ReservationRecurrence()
  const endby = new Date(new Date(enddate).setHours(0, 0, 0, 0))
  return new ReservationRecurrence({ endby, utcendby: new Date(localAsUtc(endby)) })
}

function listFieldValues(
  values: ReservationRecord['fieldvalues'],
  definitions: readonly FieldDefinition[] | undefined,
): FieldValue[] {
  if (Array.isArray(values)) {
    return values.map((entry) => ({
      ...entry,
      value: Array.isArray(entry.value) ? [...entry.value] : entry.value,
    }))
  }
  if (!values || !definitions) return []
  return Object.entries(values).map(([id, value]) => {
    const definition = definitions.find((candidate) => String(candidate.id) === id)
    return { ...definition, value: value || emptyValue(value, definition?.datatype) }
  })
}

/** The empty value that the form control for a datatype expects. */
function emptyValue(value: unknown, datatype?: FieldDatatype): unknown {
  switch (datatype) {
    case FIELD_DATATYPES.TEXT:
    case FIELD_DATATYPES.PASSWORD:
    case FIELD_DATATYPES.MEMO:
      return ''
    case FIELD_DATATYPES.SLIDER:
      return 0
    case FIELD_DATATYPES.BITWISE:
    case FIELD_DATATYPES.LOCATION_DRILLDOWN:
    case FIELD_DATATYPES.IMAGES:
    case FIELD_DATATYPES.PUBLIC_USERS:
      return []
    default:
      return value
  }
}

function trackedException(raw: ReservationException<Date | string>): ReservationException {
  const { differences, locationsearches } = raw
  return {
    ...raw,
    occurrenceDate: convertASPNETtoDate(raw.occurrenceDate),
    startDate: convertASPNETtoDate(raw.startDate),
    endDate: convertASPNETtoDate(raw.endDate),
    locations: raw.locations && [...raw.locations],
    locationsearches: locationsearches?.map((search) => ({ ...search })),
    differences: differences && {
      ...differences,
      locations: {
        added: copyOf(differences.locations?.added),
        removed: copyOf(differences.locations?.removed),
      },
    },
  }
}

/** A plain copy, from which `toTrackedReservation` makes a record of its own to edit. */
export function reservationToJSON(occurrence: ReservationOccurrence): ReservationRecord {
  return {
    id: occurrence.id,
    approved: occurrence.approved,
    attendees: occurrence.attendees.map((attendee) => attendee.toJSON()),
    categories: occurrence.categories,
    checkedinby: occurrence.checkedinby,
    checkinenabled: occurrence.checkinenabled,
    checkinignored: occurrence.checkinignored,
    customcleanuptime: occurrence.customcleanuptime,
    custompreparationtime: occurrence.custompreparationtime,
    deleted: occurrence.deleted,
    earliestcheckin: occurrence.earliestcheckin,
    enddate: occurrence.enddate,
    exceptions: occurrence.exceptions,
    fieldvalues: occurrence.fieldvalues,
    inconflict: occurrence.inconflict,
    isanonymous: occurrence.isanonymous,
    joinonlinemeetingurl: occurrence.joinonlinemeetingurl,
    locations: occurrence.locations,
    notes: occurrence.notes,
    occurrencedate: occurrence.occurrencedate,
    orders: occurrence.orders,
    privacy: occurrence.privacy,
    reservationrecurrence: occurrence.reservationrecurrence?.toJSON(),
    reservationtype: occurrence.reservationtype,
    services: occurrence.services,
    showtimeasfree: occurrence.showtimeasfree,
    startdate: occurrence.startdate,
    subject: occurrence.subject,
    terminated: occurrence.terminated,
    timezone: occurrence.timezone,
    utcstartdate: occurrence.utcstartdate,
    utcenddate: occurrence.utcenddate,
  }
}

/** Stretches a permanent reservation over the whole of `day`, in `zone`. */
export function spanPermanentReservationOverDay<
  T extends Pick<ReservationRecord, 'reservationtype' | 'startdate' | 'enddate'> &
    Partial<Pick<ReservationRecord, 'utcstartdate' | 'utcenddate'>>,
>(occurrence: T, day: WallClock, zone: string): T {
  if (occurrence.reservationtype === RESERVATION_TYPE_FLAGS.PERMANENT) {
    occurrence.startdate = new Date(new Date(day).setHours(0, 0, 0, 0))
    occurrence.enddate = new Date(new Date(day).setHours(23, 59, 59, 0))
    occurrence.utcstartdate = instantInZone(occurrence.startdate, zone)
    occurrence.utcenddate = instantInZone(occurrence.enddate, zone)
  }
  return occurrence
}

/** Drops reservations that overlap the day only with their preparation or clean-up time. */
export function filterReservationsWithinTheDay<
  T extends Pick<
    ReservationOccurrence,
    'startdate' | 'enddate' | 'customcleanuptime' | 'custompreparationtime'
  >,
>(occurrences: readonly T[], day: Date): T[] {
  const start = new Date(day).setHours(0, 0, 0, 0)
  const nextDay = new Date(day.getFullYear(), day.getMonth(), day.getDate() + 1).getTime()
  return occurrences.filter(
    ({ startdate, enddate, customcleanuptime, custompreparationtime }) =>
      !(customcleanuptime > 0 && enddate.getTime() < start) &&
      !(custompreparationtime > 0 && startdate.getTime() >= nextDay),
  )
}
