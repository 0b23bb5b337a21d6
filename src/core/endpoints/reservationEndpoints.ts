/*
 * Builds two sets of reservation calls on a given client, one for `internal-api` and one for
 * `api`; several names occur in both but behave differently. The older `service` calls take dates
 * converted by `convertDateToASPNET`, the `webapi` ones take date texts. Rows read by
 * `loadReservationOccurrences` and `loadReservationOccurrence` are normalised, given a zone if
 * they lack one, moved into a local zone if needed and then wrapped by `toTrackedReservation`. The
 * move depends on the request: without a `timezone` the server is asked in UTC and the shift
 * happens here, with one the dates stay in the zone asked for.
 */
import { MIN_DATE, type AttendeeLocation, type UserStatus } from '../codes'
import {
  adjustReservationToTimezone,
  convertASPNETtoDate,
  convertDateToASPNET,
  parseServerDate,
  toServerIsoString,
} from '../dates/dates'
import { host } from '../host'
import { inSlices } from '../inSlices'
import type { AttendeeRecord } from '../records/attendee'
import type { DayStatus, StatusChangeOptions, StatusUpdate } from '../records/dayStatus'
import type {
  AppointmentData,
  LocationResultRow,
  LocationSearchReply,
  LocationSearchRequest,
  SearchAttendee,
} from '../records/locationSearch'
import type {
  RecurrenceInstance,
  RecurrenceRecord,
  ReservationRecurrence,
} from '../records/recurrence'
import {
  normaliseReservationDates,
  spanPermanentReservationOverDay,
  toTrackedReservation,
  type FieldDefinition,
  type ReservationOccurrence,
  type ReservationRecord,
} from '../records/reservation'
import type { Save6Request } from '../records/saveRequest'
import {
  CONTEXT_VALUES,
  HTTP_HEADERS,
  delegateAuthHeader,
  type Client,
  type HeaderRecord,
} from '../server/transport'

/** An occurrence as it travels, with its dates as texts. */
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
  /** Without one, the dates are those of the device's zone. */
  timezone?: string
}

export interface OccurrenceRequest {
  reservationid: string
  /** `MIN_DATE` asks for the whole series. */
  occurrencedate: string
  /** Without one, the dates are those of the reservation's zone. */
  timezone?: string
}

/** Names one occurrence to the older endpoints. */
export interface OccurrenceKey {
  reservationId: string
  occurrenceDate: Date | string | null
}

/** The same with the date already in wire form. */
interface WireOccurrenceKey extends OccurrenceKey {
  occurrenceDate: string
}

export interface CheckIn extends OccurrenceKey {
  latitude: number
  longitude: number
  moveStart: boolean
}

export type SaveRequest = Save6Request & { timezone?: string | null }

export interface SavedReservation {
  id: string
  /** Dates in wire form. */
  occurrence: {
    occurrenceDate: string
    startDate: string
    endDate: string
    attendees: AttendeeRecord[]
  }
  reservationrecurrence?: RecurrenceRecord<string>
}

/** What changed since `fromdate`; times in wire form. */
export interface PulledChanges {
  serverTime: string
  /** To be sent as `fromdate` next time. */
  transDate: string
  user: boolean
  location: boolean
  reservations: boolean
  notifications: unknown[]
}

/**
 * An instance with its dates still as texts. The `internal-api` set hands it out like this; the
 * `api` set converts it first.
 */
interface SentInstance extends Omit<
  RecurrenceInstance,
  'occurrenceDate' | 'startDate' | 'endDate'
> {
  occurrenceDate: string
  startDate: string
  endDate: string
}

const RESERVATIONS = 'Services/ReservationsWS.svc'

/** Reservations and work statuses as `internal-api` reads and changes them. */
export function createReservationEndpoints({ service, webapi }: Client) {
  // Reads the occurrences of one or more days. `fields` may still be a promise: the request is
  // sent without waiting for it, and it is awaited only once the rows are there.
  async function loadReservationOccurrences(
    request: OccurrencesRequest,
    headers?: HeaderRecord,
    fields?: FieldDefinition[] | Promise<FieldDefinition[]>,
  ): Promise<ReservationOccurrence[]> {
    const { timezone, device_tz_iana } = host().authkit()
    // An empty `timezone` counts as none, just like a missing one. The same flag decides what is
    // sent, how the rows are normalised and whether they are shifted, so the three must stay in
    // step.
    const isShifted = !request.timezone
    const sent = isShifted
      ? { ...request, date: toInstant(request.date), timezone: 'UTC' }
      : request
    const rows = await webapi<SentOccurrence[] | undefined>(
      'webapi/reservations/loadreservationoccurrences',
      sent,
      headers,
    )
    // Taken from the caller's date and not from the one in `sent`. On a device at UTC+2, midnight
    // on 6 May is sent as 22:00 on 5 May, and permanent reservations would be spread over the
    // wrong day.
    const day = parseServerDate(request.date)
    const definitions = await fields
    // A reply without a body counts as no occurrences.
    return inSlices(rows ?? [], (row) => {
      const occurrence = spanPermanentReservationOverDay(
        normaliseReservationDates(row, isShifted),
        day,
      )
      // `||=` also fills in for an empty zone, not only for a missing one.
      occurrence.timezone ||= timezone
      // Changes `occurrence` in place; the next line relies on that, since the return value is
      // dropped here.
      if (isShifted) adjustReservationToTimezone(occurrence, device_tz_iana)
      return toTrackedReservation(occurrence, definitions)
    })
  }

  /** Answers JSON text: the places where that person has a reservation between two dates. */
  function reservationSummaryByLocationAndHostOrAttendee(userId: number, start: Date, end: Date) {
    const path = 'Services/ReportingWS.svc/ReservationSummaryByLocationAndHostOrAttendee'
    // Only the person and the two dates vary; the other filters are fixed.
    return service<string>(path, {
      categories: [],
      startDate: convertDateToASPNET(start),
      endDate: convertDateToASPNET(end),
      findable: true,
      locations: [],
      organisations: [],
      reservationType: 0,
      terminated: false,
      users: [userId],
    })
  }

  function getReservations(date: Date | string, range: number, locationids: number[]) {
    const path = 'Services/SchedulerWS.svc/GetReservations4'
    const body = { date: convertDateToASPNET(date), range, locationids }
    return service<{ reservationOccurrences?: Record<string, unknown>[] }>(path, body)
  }

  function getReservationsByUserIdsBetweenDates(
    from: Date | string,
    to: Date | string,
    userids: (number | null | undefined)[],
  ) {
    // `filter(Boolean)` drops null, undefined and also 0: `[5, null, 0, 7]` is sent as `[5, 7]`.
    // If no id is left, the request still goes out, with an empty list.
    return service<Record<string, unknown>[]>(
      `${RESERVATIONS}/GetReservationsByUserIdsBetweenDates`,
      {
        from: convertDateToASPNET(from),
        to: convertDateToASPNET(to),
        userids: userids.filter(Boolean),
      },
    )
  }

  // Answers the instances with their dates as texts, unlike the function of the same name in
  // `createApiReservationEndpoints`.
  function getRecurrenceInstances(request: SaveRequest) {
    return service<SentInstance[]>(`${RESERVATIONS}/GetReccurrenceInstances`, request)
  }

  function saveReservation(request: SaveRequest, generateHtmlOutput = false) {
    // The flag comes after the spread, so the parameter wins over a value inside the request.
    return service<SavedReservation>(`${RESERVATIONS}/Save6`, { ...request, generateHtmlOutput })
  }

  // Sends the body untouched, so the date must already be in wire form; `WireOccurrenceKey` makes
  // the compiler insist on it. The helper of the same name in the other factory converts the date
  // itself.
  function occurrenceCall<Body extends WireOccurrenceKey>(method: string) {
    return (body: Body) => service<unknown>(`${RESERVATIONS}/${method}`, body)
  }

  function confirmAttendanceInReservation({
    occurrenceDate,
    reservationId,
  }: {
    occurrenceDate?: string
    reservationId: string
  }) {
    // Built from the two named fields only, so anything else the caller passes is not sent. The
    // user id is that of the signed-in person at the time of the call.
    const body = { occurrenceDate, reservationId, userId: host().authkit().userid }
    return service<unknown>(`${RESERVATIONS}/ConfirmAttendance`, body)
  }

  function enrol(body: {
    occurrencedate: string
    reservationid: string
    /** 0 when there are several to choose from. */
    locationid: number
  }) {
    return webapi<unknown>('webapi/reservations/enrol', body)
  }

  /** No days when the read fails: a page can do without. */
  function getUserStatus(
    body: { datefrom: string; dateto: string; includebuildingids?: boolean },
    headers?: HeaderRecord,
  ) {
    return webapi<DayStatus[]>('webapi/users/getuserstatus', body, headers).catch(
      (): DayStatus[] => [],
    )
  }

  // Like `getUserStatus`, a failed read answers an empty list, so the caller cannot tell it from
  // people without a status.
  function getContactStatus(
    body: { userids: number[]; datefrom: string; dateto: string },
    headers?: HeaderRecord,
  ) {
    type Contact = { userid: number; status: DayStatus[] }
    return webapi<Contact[]>('webapi/users/getcontactstatus', body, headers).catch(
      (): Contact[] => [],
    )
  }

  function updateUserStatus(body: StatusUpdate, headers?: HeaderRecord) {
    // Has no `catch`, unlike the two status reads: a caller must learn that a change did not go
    // through.
    return webapi<DayStatus[] | undefined>('webapi/users/updateuserstatus', body, headers)
  }

  function statuschangeoptions(body: { date: string; status: UserStatus }, headers?: HeaderRecord) {
    return webapi<StatusChangeOptions>('webapi/users/statuschangeoptions', body, headers)
  }

  // The intersection in `checkInReservation` narrows the date of `CheckIn`, which may be a `Date`
  // or null, to the text that this set's `occurrenceCall` needs.
  return {
    loadReservationOccurrences,
    reservationSummaryByLocationAndHostOrAttendee,
    getReservations,
    getReservationsByUserIdsBetweenDates,
    getRecurrenceInstances,
    saveReservation,
    checkInReservation: occurrenceCall<CheckIn & WireOccurrenceKey>('CheckIn2'),
    approveReservation: occurrenceCall('Approve'),
    endNowReservation: occurrenceCall('EndNow'),
    confirmAttendanceInReservation,
    enrol,
    getUserStatus,
    getContactStatus,
    updateUserStatus,
    statuschangeoptions,
  }
}

/** Reservations as `api` reads and changes them. */
export function createApiReservationEndpoints({ service, webapi }: Client) {
  // Reads one occurrence, or the series, and answers null when the server has none. Without a
  // `timezone` in the request, the dates end up in the reservation's own zone, not in the device's
  // as with `loadReservationOccurrences`.
  async function loadReservationOccurrence(
    request: OccurrenceRequest,
  ): Promise<ReservationOccurrence | null> {
    const isShifted = !request.timezone
    const { occurrencedate } = request
    // `MIN_DATE` is a marker and not a moment, so it has to travel unchanged. Run through
    // `toInstant` it could become another text and no longer ask for the whole series.
    const sent = isShifted
      ? {
          ...request,
          occurrencedate: occurrencedate === MIN_DATE ? MIN_DATE : toInstant(occurrencedate),
          timezone: 'UTC',
        }
      : request
    const row = await webapi<SentOccurrence | null | undefined>(
      'webapi/reservations/loadreservationoccurrence',
      sent,
      delegateAuthHeader(),
    )
    if (!row) return null
    // Read after the reply, so the zone and the settings are those in force when the answer is
    // handled.
    const { timezone, device_tz_iana } = host().authkit()
    const { fields, tz_map } = host().settings()
    const occurrence = normaliseReservationDates(row, isShifted)
    // Must come before the shift, which looks up `tz_map` by this zone.
    occurrence.timezone ||= timezone
    // A zone that `tz_map` does not hold falls back to the device's. When the request named a
    // zone, the dates are already in it, and a shift would move them a second time.
    if (isShifted) {
      adjustReservationToTimezone(occurrence, tz_map[occurrence.timezone ?? ''] || device_tz_iana)
    }
    return toTrackedReservation(occurrence, fields)
  }

  /** Open reservations, for anyone to join. */
  async function loadOpenReservationCards(request: {
    buildingids: number[]
    range: number
    date: string
    timezone: string
  }) {
    const path = 'webapi/reservations/loadopenreservationcards'
    const rows = await webapi<SentOccurrence[] | undefined>(path, request, delegateAuthHeader())
    // There is no shift into a local zone and no `toTrackedReservation` here: callers get plain
    // normalised records, with the dates in the zone they asked for. The flag is set only for
    // exactly 'UTC'.
    return (rows ?? []).map((row) => normaliseReservationDates(row, request.timezone === 'UTC'))
  }

  async function searchReservations(request: {
    date: string
    range: number
    searchcriteria: string
    searchmyreservations: boolean
  }): Promise<ReservationOccurrence[]> {
    const path = 'webapi/Reservations/SearchReservations'
    const rows = await webapi<SentOccurrence[] | undefined>(path, request, publicContext)
    const { fields } = host().settings()
    // Normalised without the UTC flag and never shifted, as the request has no zone to choose; the
    // dates stay as the server wrote them.
    return (rows ?? []).map((row) => toTrackedReservation(normaliseReservationDates(row), fields))
  }

  function loadReservationSuggestions(request: {
    resourcetypeids: number[]
    startdate: string
    enddate: string
    buildingids: number[]
    people: { userids: number[]; collabgroups: number[] }
  }) {
    // The suggested reservations are handed on as sent, so their dates are still texts and have
    // not been normalised.
    return webapi<{
      suggestions: {
        suggestionid: string
        id?: string
        reservationsuggestion: SentOccurrence
        nearby?: { userid: number; locationid: number }[]
      }[]
    }>('webapi/reporting/do/quickdaysuggestions', request, publicContext)
  }

  function getReservationSummary(occurrence: OccurrenceKey) {
    return service<{ metaData: { htmloutput: string } }>(
      `${RESERVATIONS}/GetOccurrenceHtmlSummary`,
      withWireDate(occurrence),
    )
  }

  // Expects the date in wire form already, while `getReservationSummary` above converts it for its
  // caller.
  function getOccurrence(body: WireOccurrenceKey & { occurrenceId?: number | string | null }) {
    return service<{
      occurrence: { startDate: string; endDate: string }
      recurrence: RecurrenceRecord<string>
    }>(`${RESERVATIONS}/GetOccurrence2`, body)
  }

  /** Describes a series in words. */
  function getRecurrenceSummary(
    body: ReturnType<ReservationRecurrence['toRequest']> & {
      startdate: string
      enddate: string
      preparationtime?: number
      cleanuptime?: number
      custompreparationtime?: number
      customcleanuptime?: number
    },
  ) {
    return service<{ start: string; description: string; endby: string; endafter: number }>(
      `${RESERVATIONS}/GetRecurrenceSummary`,
      body,
    )
  }

  async function getRecurrenceInstances(request: SaveRequest): Promise<RecurrenceInstance[]> {
    const path = `${RESERVATIONS}/GetReccurrenceInstances`
    const instances = await service<SentInstance[]>(path, request)
    // Only these three fields are converted. The reply has to be a list: an empty one gives an
    // empty result, but null would throw here.
    return instances.map((instance) => ({
      ...instance,
      occurrenceDate: convertASPNETtoDate(instance.occurrenceDate),
      startDate: convertASPNETtoDate(instance.startDate),
      endDate: convertASPNETtoDate(instance.endDate),
    }))
  }

  /** Every occurrence and place that is taken already. */
  async function checkConflicts(request: SaveRequest) {
    // Placed after the spread, so the wire form of null replaces any `occurrenceDate` in the
    // request.
    const body = { ...request, occurrenceDate: convertDateToASPNET(null) }
    const conflicts = await service<{ locationID: number; occurrenceDate?: string | null }[]>(
      `${RESERVATIONS}/CheckConflicts`,
      body,
    )
    // A conflict without a date keeps it undefined, so callers must not count on a `Date`.
    return conflicts.map(({ occurrenceDate, ...conflict }) => ({
      ...conflict,
      occurrenceDate: occurrenceDate ? convertASPNETtoDate(occurrenceDate) : undefined,
    }))
  }

  function requeryTags(
    reservation: Pick<
      ReservationOccurrence,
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
    // People and places are sent just as the reservation holds them, unlike in `getLocationsInfo`,
    // which reduces the attendees to a few fields.
    const { hosts, requiredattendees, optionalattendees, locations } = reservation
    return service<LocationResultRow[]>('Services/LocationsWS.svc/RequeryTags', {
      hosts,
      occurrencedate: convertDateToASPNET(reservation.occurrencedate),
      requiredattendees,
      optionalattendees,
      startdate: convertDateToASPNET(reservation.startdate),
      enddate: convertDateToASPNET(reservation.enddate),
      locations,
      searchid: searchid || '00000000-0000-0000-0000-000000000000',
    })
  }

  function getLocationsInfo(request: LocationSearchRequest) {
    // Both keys follow the spread: the appointment is replaced by its wire form, and `platformid`
    // is fixed whatever the request says.
    return service<LocationSearchReply>('Services/LocationsWS.svc/QueryLocationInfo', {
      ...request,
      appointmentdata: toWireAppointment(request.appointmentdata),
      platformid: 4,
    })
  }

  function saveReservation(request: SaveRequest) {
    return service<SavedReservation>(`${RESERVATIONS}/Save6`, request)
  }

  // Converts the date on each call, so callers may pass a `Date`, a text or null. Further fields
  // of `Body`, such as the coordinates of a check-in, go along unchanged.
  function occurrenceCall<Body extends OccurrenceKey>(method: string) {
    return (body: Body) => service<unknown>(`${RESERVATIONS}/${method}`, withWireDate(body))
  }

  function confirmAttendanceInReservation(body: { reservationId: string }) {
    // No user id is added, unlike in the function of the same name for `internal-api`.
    return service<unknown>(`${RESERVATIONS}/ConfirmAttendance`, body)
  }

  function setReservationAttendance(body: {
    physicallocation: AttendeeLocation
    occurrencedate: string
    reservationid: string
    locationid: number
    userid: number
  }) {
    const path = 'webapi/reservations/setreservationattendance'
    return webapi<unknown>(path, body, delegateAuthHeader())
  }

  /** Lets a permanent place go for a while. */
  function createHoliday(holiday: {
    startDate: Date | string
    endDate: Date | string
    userid: number
    locationid: number
  }) {
    // The converted dates replace those from the spread, so `holiday` itself is left as it was.
    return service<unknown>(`${RESERVATIONS}/CreateHoliday`, {
      ...holiday,
      startDate: convertDateToASPNET(holiday.startDate),
      endDate: convertDateToASPNET(holiday.endDate),
    })
  }

  function redirectReservation(body: object) {
    return service<unknown>(`${RESERVATIONS}/RedirectReservation`, body)
  }

  function listenMobilePullData(body: { fromdate: string; range: number }) {
    return service<PulledChanges>('Listener/MobileWS.svc/Pull', body)
  }

  function listenSchedulerPullData(body: {
    fromdate: string
    range: number
    frequency: number
    uid: string
    date: string
    locationids: number[]
  }) {
    return service<PulledChanges>('Listener/SchedulerWS.svc/Pull', body)
  }

  /** Performs what a link that the server signed asks for. */
  async function getAction(id: string, signature: string, body: object) {
    // The link is anyone's, so its path must not lead out to other calls, not even once a server
    // on the way has decoded it.
    if (/[\\?#%\s\p{Cc}]|(^|\/)\.\.?(\/|$)/u.test(id)) throw new Error('This link leads nowhere')
    // Ids with slashes, such as `a/b`, get this far; `a/../b`, `./a`, `a?b` and `a%2Fb` have
    // already thrown, which the caller sees as a rejected promise.
    const headers = { [HTTP_HEADERS.VX3_ACTION_SIG]: signature }
    return webapi<{ message?: string; redirect?: string } | undefined>(
      `webapi/action/${id}`,
      body,
      headers,
    )
  }

  return {
    loadReservationOccurrence,
    loadOpenReservationCards,
    searchReservations,
    loadReservationSuggestions,
    getReservationSummary,
    getOccurrence,
    getRecurrenceSummary,
    getRecurrenceInstances,
    checkConflicts,
    requeryTags,
    getLocationsInfo,
    saveReservation,
    deleteReservation: occurrenceCall('Delete'),
    checkInReservation: occurrenceCall<CheckIn>('CheckIn2'),
    approveReservation: occurrenceCall('Approve'),
    acceptInvitation: occurrenceCall('AcceptInvitation'),
    declineInvitation: occurrenceCall('DeclineInvitation'),
    endNowReservation: occurrenceCall('EndNow'),
    releaseReservation: occurrenceCall('Release'),
    updateAttendingLocation: occurrenceCall('update-attending-location'),
    confirmAttendanceInReservation,
    setReservationAttendance,
    createHoliday,
    redirectReservation,
    listenMobilePullData,
    listenSchedulerPullData,
    getAction,
  }
}

/**
 * Declared below the factories that use it, which works because it is read only when a call is
 * made, after the module has loaded.
 */
const publicContext = { [HTTP_HEADERS.ORVANTA]: CONTEXT_VALUES.VX3_PUBLIC }

/** The instant at which the device's clock shows a wall clock of the server's. */
function toInstant(date: string) {
  // On a device at UTC+2, a wall clock of 09:00 becomes 07:00 in UTC. The result depends on the
  // device's zone, so it fits only where the input was meant in that zone.
  return toServerIsoString(parseServerDate(date), true)
}

function withWireDate<Body extends OccurrenceKey>(body: Body) {
  // Returns a copy, so the caller's object keeps its own date. Null is allowed and goes through
  // the conversion as well.
  return { ...body, occurrenceDate: convertDateToASPNET(body.occurrenceDate) }
}

/**
 * Prepares an appointment for the location search: dates in wire form, attendees cut down by
 * `toWireAttendee`, and nobody listed both as host and as required attendee.
 */
function toWireAppointment(appointment: AppointmentData) {
  const { occurrenceDate, startDate, endDate, hosts, requiredattendees } = appointment
  // With host 7 and required attendees 7 and 9, only 9 stays required. The comparison must come
  // before the mapping, because `toWireAttendee` drops `userid`. Optional attendees are not
  // compared with the hosts.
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

function toWireAttendee(attendee: SearchAttendee) {
  const { email, user, physicallocation, locationid, attendeetype } = attendee
  // `||` lets an empty `email` fall back to that of `user`; without either it is undefined. Only
  // these four fields are sent, so a new one that the server needs must be added here.
  return { email: email || user?.email, physicallocation, locationid, attendeetype }
}
