/*
 * Searches for places and asks for their tags, filters and free times through `service`. In the
 * main search, `toWireAppointment` rewrites the dates and attendees of the appointment before it
 * is sent, and `requeryTags` converts its own three dates. `getLocationsAvailability` leaves that
 * to its callers and expects dates already in wire form.
 */
import { convertDateToASPNET } from '../dates/dates'
import { rowsOf, withLists } from '../records/lists'
import type {
  AppointmentData,
  LegacyLocationReply,
  LegacyLocationSearch,
  LocationAvailability,
  LocationFilterField,
  LocationResultRow,
  LocationSearchReply,
  LocationSearchRequest,
  SearchAttendee,
} from '../records/places/locationSearch'
import type { ReservationOccurrence } from '../records/reservations/reservation'
import { service } from '../server/transport'

export async function getLocationsInfo(request: LocationSearchRequest) {
  const path = 'Services/LocationsWS.svc/QueryLocationInfo'
  // The converted appointment and `platformid` come after the spread, so they replace fields of
  // the same name in the request.
  const reply = await service<LocationSearchReply>(path, {
    ...request,
    appointmentdata: toWireAppointment(request.appointmentdata),
    platformid: 4,
  })
  return withLists(reply, 'locations', 'calculatedfilters')
}

export async function requeryTags(
  reservation: Pick<
    ReservationOccurrence,
    | 'id'
    | 'hosts'
    | 'requiredattendees'
    | 'optionalattendees'
    | 'occurrencedate'
    | 'startdate'
    | 'enddate'
    | 'locations'
  >,
  searchid?: string | null,
) {
  const { id, hosts, requiredattendees, optionalattendees, locations } = reservation
  // A reservation without an id, such as one not saved yet, is sent without the `reservationid`
  // key instead of with an empty value.
  const rows = await service<LocationResultRow[]>('Services/LocationsWS.svc/RequeryTags', {
    hosts,
    ...(id && { reservationid: id }),
    occurrencedate: convertDateToASPNET(reservation.occurrencedate),
    requiredattendees,
    optionalattendees,
    startdate: convertDateToASPNET(reservation.startdate),
    enddate: convertDateToASPNET(reservation.enddate),
    locations,
    searchid: searchid || '00000000-0000-0000-0000-000000000000',
  })
  return rowsOf(rows)
}

export async function getLocationFilters2() {
  const path = 'Services/LocationsWS.svc/GetLocationFilters2'
  const fields = rowsOf(await service<LocationFilterField[]>(path, { isv2: true }))
  return fields.map((field) => withLists(field, 'forms', 'groups'))
}

/** The dates are wire dates, as `convertDateToASPNET` makes them. */
export async function getLocationsAvailability(
  locationIds: number[],
  startDate: string,
  endDate: string,
  timezone?: string | null,
) {
  const path = 'Services/ReservationsWS.svc/GetReservationTimesByLocationIds'
  const body = { locationIds, startDate, endDate, timezone }
  return rowsOf(await service<LocationAvailability[]>(path, body))
}

export function getLocationGroupsAvailability(
  locationgroupids: number[],
  userFilters: unknown,
  startdate: string,
  enddate: string,
) {
  // The filters travel as text inside the body: `{ a: 1 }` is sent as the string `{"a":1}`, not as
  // a nested object.
  const userfilters = JSON.stringify(userFilters)
  const body = { locationgroupids, userfilters, startdate, enddate }
  return service<unknown>('Services/LocationsWS.svc/GetLocationGroupsAvailability', body)
}

export function searchLocations6(search: LegacyLocationSearch) {
  return service<LegacyLocationReply>('Services/LocationsWS.svc/SearchLocations6', search)
}

export function getSearchTerms(search: string) {
  return service<unknown>('Services/LocationsWS.svc/GetSearchTerms', { search })
}

/**
 * Returns a copy and leaves the caller's appointment as it was. Somebody who is both host and
 * required attendee is sent as host only: with host 5 and required attendees 5 and 8, just 8 stays
 * required. Optional attendees aren't compared with the hosts. The filter has to run before
 * `toWireAttendee`, whose result no longer has a `userid`.
 */
function toWireAppointment(appointment: AppointmentData) {
  const { occurrenceDate, startDate, endDate, hosts, requiredattendees } = appointment
  const hostIds = new Set(hosts.map(({ userid }) => userid))
  return {
    ...appointment,
    occurrenceDate: convertDateToASPNET(occurrenceDate),
    startDate: convertDateToASPNET(startDate),
    endDate: convertDateToASPNET(endDate),
    hosts: hosts.map(toWireAttendee),
    requiredattendees: requiredattendees
      .filter(({ userid }) => !hostIds.has(userid))
      .map(toWireAttendee),
    optionalattendees: appointment.optionalattendees.map(toWireAttendee),
  }
}

/**
 * Sends just these four fields. An empty `email` counts as missing, so the address of `user` takes
 * its place; with neither, `email` stays undefined or empty.
 */
function toWireAttendee(attendee: SearchAttendee) {
  const { email, user, physicallocation, locationid, attendeetype } = attendee
  return { email: email || user?.email, physicallocation, locationid, attendeetype }
}
