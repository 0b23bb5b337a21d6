/*
 * Sends changes to reservations and asks the server about ones that are not saved yet. Changes go
 * through `serviceChange` or `webapiChange`, while the questions (conflicts, the summary and the
 * instances of a series) go through plain `service`. Dates are put in wire form just before
 * sending, and those in conflicts and instances are turned back into `Date` objects. The answer to
 * a save keeps its dates as texts, so its caller has to convert them.
 */
import type { AttendeeLocation } from '../codes'
import { convertASPNETtoDate, convertDateToASPNET } from '../dates/dates'
import { host } from '../host'
import { rowsOf } from '../records/lists'
import type { AttendeeRecord } from '../records/people/attendee'
import type {
  RecurrenceInstance,
  RecurrenceRecord,
  ReservationRecurrence,
} from '../records/reservations/recurrence'
import type { Save6Request } from '../records/reservations/saveRequest'
import {
  delegateAuthHeader,
  HTTP_HEADERS,
  service,
  serviceChange,
  webapiChange,
} from '../server/transport'
import { withWireDate, type OccurrenceKey } from './occurrenceKey'

const RESERVATIONS = 'Services/ReservationsWS.svc'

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

/**
 * A `RecurrenceInstance` before conversion: `getRecurrenceInstances` turns exactly these three
 * texts into dates and passes the other fields on as they came.
 */
interface SentInstance extends Omit<
  RecurrenceInstance,
  'occurrenceDate' | 'startDate' | 'endDate'
> {
  occurrenceDate: string
  startDate: string
  endDate: string
}

export function saveReservation(request: SaveRequest, generateHtmlOutput = false) {
  return serviceChange<SavedReservation>(`${RESERVATIONS}/Save6`, {
    ...request,
    generateHtmlOutput,
  })
}

/** Every occurrence and place that is taken already. */
export async function checkConflicts(request: SaveRequest) {
  // Placed after the spread, so the wire form of null replaces whatever `occurrenceDate` the
  // request holds.
  const body = { ...request, occurrenceDate: convertDateToASPNET(null) }
  const conflicts = await service<{ locationID: number; occurrenceDate?: string | null }[]>(
    `${RESERVATIONS}/CheckConflicts`,
    body,
  )
  // A conflict without a date keeps `occurrenceDate` undefined, as there is no text to convert;
  // callers must expect that.
  return rowsOf(conflicts).map(({ occurrenceDate, ...conflict }) => ({
    ...conflict,
    occurrenceDate: occurrenceDate ? convertASPNETtoDate(occurrenceDate) : undefined,
  }))
}

/** Describes a series in words. */
export function getRecurrenceSummary(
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

export async function getRecurrenceInstances(request: SaveRequest): Promise<RecurrenceInstance[]> {
  const path = `${RESERVATIONS}/GetReccurrenceInstances`
  const instances = await service<SentInstance[]>(path, request)
  return rowsOf(instances).map((instance) => ({
    ...instance,
    occurrenceDate: convertASPNETtoDate(instance.occurrenceDate),
    startDate: convertASPNETtoDate(instance.startDate),
    endDate: convertASPNETtoDate(instance.endDate),
  }))
}

/**
 * These calls run while the module loads, which works because `occurrenceCall` is a hoisted
 * function declaration. As a `const` further down it would throw here.
 */
export const checkInReservation = occurrenceCall<CheckIn>('CheckIn2')
export const approveReservation = occurrenceCall('Approve')
export const acceptInvitation = occurrenceCall('AcceptInvitation')
export const declineInvitation = occurrenceCall('DeclineInvitation')
export const endNowReservation = occurrenceCall('EndNow')
export const releaseReservation = occurrenceCall('Release')
export const deleteReservation = occurrenceCall('Delete')
export const updateAttendingLocation = occurrenceCall('update-attending-location')

/** For the signed-in person. */
export function confirmAttendanceInReservation(occurrence: OccurrenceKey) {
  // The user id is read at the moment of the call and comes after the spread, so an id in
  // `occurrence` cannot replace it.
  const body = { ...withWireDate(occurrence), userId: host().authkit().userid }
  return serviceChange<unknown>(`${RESERVATIONS}/ConfirmAttendance`, body)
}

export function enrol(body: {
  occurrencedate: string
  reservationid: string
  /** 0 when there are several to choose from. */
  locationid: number
}) {
  return webapiChange<unknown>('webapi/reservations/enrol', body)
}

export function setReservationAttendance(body: {
  physicallocation: AttendeeLocation
  occurrencedate: string
  reservationid: string
  locationid: number
  userid: number
}) {
  const path = 'webapi/reservations/setreservationattendance'
  return webapiChange<unknown>(path, body, delegateAuthHeader())
}

/** Releases a permanently assigned place for a period. */
export function createHoliday(holiday: {
  startDate: Date | string
  endDate: Date | string
  userid: number
  locationid: number
}) {
  // The converted dates follow the spread and so replace the originals, whether those were `Date`
  // objects or texts.
  return serviceChange<unknown>(`${RESERVATIONS}/CreateHoliday`, {
    ...holiday,
    startDate: convertDateToASPNET(holiday.startDate),
    endDate: convertDateToASPNET(holiday.endDate),
  })
}

export function redirectReservation(body: object) {
  return serviceChange<unknown>(`${RESERVATIONS}/RedirectReservation`, body)
}

/** Performs the action of a link that the server has signed. */
export async function getAction(id: string, signature: string, body: object) {
  // The link is untrusted, so `id` must not be able to reach other endpoints, even after a proxy
  // has decoded it.
  if (/[\\?#%\s\p{Cc}]|(^|\/)\.\.?(\/|$)/u.test(id)) throw new Error('This link leads nowhere')
  // An id may hold slashes and inner dots: `a/b` and `v1.2` get here, while `a/../b`, `./a`, `a?b`
  // and `a%2Fb` have thrown above. As the function is async, the caller sees that as a rejected
  // promise.
  const headers = { [HTTP_HEADERS.VX3_ACTION_SIG]: signature }
  return webapiChange<{ message?: string; redirect?: string } | undefined>(
    `webapi/action/${id}`,
    body,
    headers,
  )
}

/**
 * Makes a sender for one server method. `Body` may carry more than the key, as `CheckIn` does with
 * its coordinates, and the caller's date goes through `withWireDate` on each call.
 */
function occurrenceCall<Body extends OccurrenceKey>(method: string) {
  return (body: Body) => serviceChange<unknown>(`${RESERVATIONS}/${method}`, withWireDate(body))
}
