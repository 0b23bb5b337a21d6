import type { FieldDatatype, NearLocationType } from '@/core/codes'
import type { Attendee } from '../people/attendee'
import type { LocationRecord } from './location'

/** The details of the reservation that a place search is for. */
export interface AppointmentData {
  subject: string
  reservationId: string
  occurrenceDate: Date | '' | null
  /** Wall-clock times in the reservation's zone; the instants are in the `utc…` fields. */
  startDate: Date | null
  endDate: Date | null
  utcstartdate?: Date | null
  utcenddate?: Date | null
  hosts: SearchAttendee[]
  requiredattendees: SearchAttendee[]
  optionalattendees: SearchAttendee[]
  timezone?: string | null
}

export type SearchAttendee = Partial<
  Pick<Attendee, 'userid' | 'physicallocation' | 'locationid' | 'attendeetype'>
> & { email?: string | null; user?: { email?: string | null } }

export interface LocationSearchRequest {
  /** The booking form, 0 when none fits. */
  formid: number | null
  /** Continues an earlier search. */
  searchid: string | null
  sortorder: number
  sortdirection: number
  /** JSON text: every form's stored filter by form id. */
  currentuserfilters: string
  /** Names of filters that the server derived and should leave out. */
  ignoredcalculatedfilters: string[]
  generatetags: boolean
  /** From 0. */
  pagenumber: number
  pagesize: number
  /** The group of locations to search below. */
  scope?: number | null
  buildings?: number[]
  /** People and collaboration groups to be near to. */
  near?: number[]
  neargroups?: number[]
  appointmentdata: AppointmentData
  timezone?: string | null
}

export interface LocationResultRow {
  locationid: number
  /** Tag ids. */
  tags?: string[]
  near?: { userid: number; reason: NearLocationType }[]
}

export interface LocationSearchReply {
  locations: LocationResultRow[]
  searchid: string
  /** The total across all pages. */
  totallocationcount: number
  /** Filters that the server derived and applied by itself. */
  calculatedfilters: { name: string; value: unknown; reason: string }[]
  calculatedform?: unknown
  locationsummary?: { Text: string; HasCommonLocation: boolean }
}

/** The search in which a reservation's places were found, as passed to the reservation form. */
export type LastSearchInfo = Pick<
  LocationSearchRequest,
  | 'searchid'
  | 'formid'
  | 'currentuserfilters'
  | 'ignoredcalculatedfilters'
  | 'sortdirection'
  | 'sortorder'
> & {
  /** Only the rows of the chosen places, and whether the search found them free. */
  locations: (LocationResultRow & { available: boolean })[]
}

/** A field by which the search for a place can be narrowed. */
export interface LocationFilterField {
  id: number
  /** The key of the field's value in a selection of filters. */
  fieldname: string
  code?: string
  name: string
  datatype: FieldDatatype
  value?: unknown
  hint?: string
  range?: { min: number; max: number } | null
  source?: { id: number; text: string }[] | null
  /** User groups that the field is meant for; none: everyone. */
  groups?: number[]
  forms?: number[]
  showWhenNoForm?: boolean
}

/** The older search, which administrators' scripts use. */
export interface LegacyLocationSearch {
  /** JSON text. */
  geodata: string
  search: unknown
  skiplocationids: number[]
  /** JSON text. */
  filters: string
  includelocationids: number[]
  from: string
  to: string
  reservationid?: string | null
  startIndex: number
  limitResults: boolean
  applyPermissions?: boolean
  ewsIgnoreResTypes?: boolean
}

export interface LegacyLocationReply {
  Locations: (Omit<LocationRecord, 'fieldsValues'> & {
    fieldsValues?: { id: number; value: unknown }[]
  })[]
  LocationFields: { id: number; fieldname: string; value?: unknown }[]
  Index: number
  More: boolean
  ShowMap?: boolean
}

/** A reservation that holds a place in the period that was asked for, as wire dates. */
export interface LocationAvailability {
  locationid: number
  reservationid: string
  /** Start of its preparation and end of its clean-up. */
  occurrenceprepstart: string
  occurrencecleanupend: string
}
