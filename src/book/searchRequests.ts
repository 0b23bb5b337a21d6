import { ATTENDEE_TYPE, type AttendeeType } from '@/core/codes'
import type { AppointmentData, LocationSearchRequest } from '@/core/records/places/locationSearch'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import type { StoredFilter } from '@/profile/storedFilter'
import type { SearchResults } from './searchReply'

const PAGE_SIZE = 10

/** The search criteria, apart from the reservation itself. */
export interface SearchWishes {
  /** The booking form, 0 without one. */
  formId: number
  /** The search filters of every form. */
  filters: Record<number, StoredFilter>
  sortorder: number
  sortdirection: number
  /** Names of the server's calculated filters that the user has removed. */
  ignored: readonly string[]
  /** The group of places to search in. */
  scope: number | null
  buildings: readonly number[]
  /** People and groups to sit near. */
  near: { users: readonly number[]; groups: readonly number[] }
}

/** Builds the request for a new search or, given `held`, for its next page. */
export function searchRequest(
  wishes: SearchWishes,
  reservation: ReservationOccurrence,
  held?: SearchResults,
): LocationSearchRequest {
  const { formId, filters, sortorder, sortdirection, scope, buildings, near } = wishes
  return {
    formid: formId,
    searchid: held?.request.searchid ?? null,
    sortorder,
    sortdirection,
    currentuserfilters: JSON.stringify(filters),
    // The server applies `buildings` through its calculated location filter, so keep that on.
    ignoredcalculatedfilters: wishes.ignored.filter(
      (name) => !buildings.length || name !== 'locationfilter',
    ),
    generatetags: true,
    pagenumber: held ? Math.ceil(held.rows.length / PAGE_SIZE) : 0,
    pagesize: PAGE_SIZE,
    ...(scope ? { scope } : {}),
    ...(buildings.length ? { buildings: [...buildings] } : {}),
    near: [...near.users],
    neargroups: [...near.groups],
    appointmentdata: appointmentData(reservation),
    timezone: reservation.timezone,
  }
}

function appointmentData(reservation: ReservationOccurrence): AppointmentData {
  const { HOST, REQUIRED, OPTIONAL } = ATTENDEE_TYPE
  const attendeesOf = (type: AttendeeType) =>
    reservation.attendees.filter(({ attendeetype }) => attendeetype === type)
  return {
    subject: reservation.subject,
    reservationId: reservation.id,
    occurrenceDate: reservation.occurrencedate,
    startDate: reservation.startdate,
    endDate: reservation.enddate,
    utcstartdate: reservation.utcstartdate,
    utcenddate: reservation.utcenddate,
    hosts: attendeesOf(HOST),
    requiredattendees: attendeesOf(REQUIRED),
    optionalattendees: attendeesOf(OPTIONAL),
    timezone: reservation.timezone,
  }
}
