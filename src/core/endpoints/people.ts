/*
 * Reads and changes people, organisations, colleagues' bookings and calendar availability over the
 * shared transport. Most list answers pass through `rowsOf`, and nested lists through `withLists`,
 * before callers see them. Two batched readers, shared by the whole module, serve lookups by id:
 * one loads whole records, the other lighter rows from a report. `findColleagues` also translates
 * times, from instants to the person's wall clock on the way out and back again on the way in.
 */
import { EXCHANGE_AVAILABILITY_STATUS, MIN_DATE, type ExchangeAvailabilityStatus } from '../codes'
import type { Instant } from '../dates/clocks'
import {
  parseServerDate,
  toServerIsoString,
  toZoneWallClock,
  zonedWallClockToUtc,
} from '../dates/dates'
import { personZone } from '../dates/personZone'
import { host } from '../host'
import { rowsOf, withLists } from '../records/lists'
import type { ColleagueBuilding } from '../records/people/colleagueBuilding'
import type { FoundColleague } from '../records/people/foundColleague'
import type { Organisation } from '../records/people/organisation'
import type { User, UserRecord } from '../records/people/user'
import { batchedRead, type RecordId } from '../server/batchedRead'
import {
  anyOf,
  delegateAuthHeader,
  type HeaderRecord,
  type ReportQuery,
  reportRows,
  service,
  serviceChange,
  webapi,
  webapiChange,
} from '../server/transport'

/** A user record that is known to have an id. */
export type Person = UserRecord & { id: number }

export interface ContactSearch {
  search: string
  maxusers: number
  searchOnlySelectable?: boolean
}

/**
 * The dates go out exactly as given; neither of the two availability calls converts them.
 */
export interface FreeBusyRequest {
  userids: number[]
  datefrom: string
  dateto: string
}

/** Whether people's own calendars are free, and how many of them are. */
export interface FreeBusyResult {
  users: Record<string, ExchangeAvailabilityStatus>
  counts: Record<ExchangeAvailabilityStatus, number>
}

/**
 * `getUsersById` is declared for numbers, so the ids are cast, not converted: whatever form an id
 * has is the form that is sent.
 */
const contacts = batchedRead(
  (userids: RecordId[]) => getUsersById(userids as number[]),
  ({ id }) => id,
)

const lightContacts = batchedRead(readLightContacts, ({ id }) => id)

/** The ids are sent in a header, whose size is limited. */
const IDS_AT_ONCE = 400

async function readLightContacts(ids: RecordId[]) {
  // Rounding up gives the last, partly filled page its own request: 900 ids make three pages, with
  // 400, 400 and 100 ids. No ids make no pages, so nothing is requested and the result is empty.
  const starts = Array.from({ length: Math.ceil(ids.length / IDS_AT_ONCE) }, (_, page) => page)
  // The pages are requested side by side, and `Promise.all` keeps their order. One failed page
  // rejects the whole read, so callers don't get a partial list.
  const pages = await Promise.all(
    starts.map((page) => {
      const some = ids.slice(page * IDS_AT_ONCE, (page + 1) * IDS_AT_ONCE)
      return reportRows<Person>('usersandcontacts', { filter: [anyOf('id', some)] })
    }),
  )
  return pages.flat()
}

export const getContactById = contacts.read
export const getLightContactById = lightContacts.read

/** Whole records, as the server keeps them. */
export async function getUsersById(userids: number[]) {
  return rowsOf(await service<Person[]>('Services/UsersWS.svc/GetFullUsersById', { userids }))
}

/** Shorter records, for names and addresses. */
export async function getUserById(userids: number[]) {
  return rowsOf(await service<Person[]>('Services/UsersWS.svc/GetUsersById', { userids }))
}

export async function getContacts(body: ContactSearch) {
  return rowsOf(await service<Person[]>('Services/UsersWS.svc/GetContacts', body))
}

export function getPublicAndPrivateContacts(filter: ReportQuery['filter'] = []) {
  return reportRows<Person>('publicandprivatecontacts', { filter })
}

/** The fields to save; omitted ones stay unchanged. */
export type PersonChange = Partial<ReturnType<User['toSave6Request']>>

/**
 * Takes the same partial body as `userSave6` but calls another server method.
 */
export function saveContact(body: PersonChange) {
  return serviceChange<Person>('Services/UsersWS.svc/SaveUserSettings', body)
}

export function userSave6(body: PersonChange) {
  return serviceChange<Person>('Services/UsersWS.svc/Save6', body)
}

/** The people whose accounts the signed-in person looks after. */
export async function getFullManagedUsers() {
  return rowsOf(await service<Person[]>('Services/UsersWS.svc/GetFullManagedUsers'))
}

export function deleteUser(userid: number) {
  return serviceChange<unknown>('Services/UsersWS.svc/Delete', { userid })
}

/**
 * The empty body only fills the second position, so that the headers can be the third argument.
 */
export async function getOrganisations(headers?: HeaderRecord) {
  return rowsOf(await webapi<Organisation[]>('webapi/organisations/getorganisations', {}, headers))
}

export function saveNewOrganisation(body: { name: string }, headers?: HeaderRecord) {
  return webapiChange<Organisation>('webapi/organisations/saveorganisation', body, headers)
}

export async function getColleagueLocationsByDay(body: {
  date: string
  groups: number[]
  users: number[]
  includegroupmembers?: boolean
}) {
  const path = 'webapi/users/colleagueslocationbyday'
  // Of the answer, which must be an object, only `buildings` is kept; each building then has its
  // `users` and `groups` normalised.
  const { buildings } = await webapi<{ buildings: ColleagueBuilding[] }>(path, body)
  return { buildings: rowsOf(buildings).map((row) => withLists(row, 'users', 'groups')) }
}

/** Where colleagues have booked between two moments. */
export async function findColleagues({
  from,
  to,
  ...whom
}: {
  from: Instant
  to: Instant
  userids: number[]
  collabgroupids: number[]
}): Promise<FoundColleague[]> {
  // This endpoint uses wall-clock times in the user's zone, not the device's.
  const zone = personZone()
  // For a zone two hours ahead of UTC, the instant 07:00 UTC is sent as the wall clock 09:00, and
  // a 09:00 in the answer is read back as 07:00 UTC.
  const body = {
    ...whom,
    from: toServerIsoString(toZoneWallClock(from, zone)),
    to: toServerIsoString(toZoneWallClock(to, zone)),
  }
  const path = 'webapi/users/findacolleague'
  const rows = await webapi<FoundColleague<string>[]>(path, body, delegateAuthHeader())
  // Uses the zone taken before the request, so both directions agree even if the person's zone
  // changes while the answer is on its way.
  const read = (text: string) => zonedWallClockToUtc(parseServerDate(text), zone)
  // An `occurrencedate` that is empty or equal to `MIN_DATE` means no date. It becomes `new
  // Date(MIN_DATE)` without passing through the zone, which could shift it away from that marker
  // value.
  return rowsOf(rows).map((row) => ({
    ...withLists(row, 'collabgroupids'),
    reservations: rowsOf(row.reservations).map(
      ({ occurrencedate, startdate, enddate, ...reservation }) => ({
        ...withLists(reservation, 'locations'),
        occurrencedate:
          occurrencedate && occurrencedate !== MIN_DATE ? read(occurrencedate) : new Date(MIN_DATE),
        startdate: read(startdate),
        enddate: read(enddate),
      }),
    ),
  }))
}

export async function getOutlookAvailability(body: FreeBusyRequest): Promise<FreeBusyResult> {
  type Row = { userid: number; status: ExchangeAvailabilityStatus }
  const rows = rowsOf(await webapi<Row[]>('webapi/users/outlookavailability', body))
  const { AVAILABLE, BUSY, UNKNOWN } = EXCHANGE_AVAILABILITY_STATUS
  // Starting each status at zero keeps all three in the result even without rows. Two AVAILABLE
  // rows and one BUSY row give counts of 2, 1 and 0.
  const counts = { [AVAILABLE]: 0, [BUSY]: 0, [UNKNOWN]: 0 }
  // Needs a prepared key for the status: a new status code must be added above too, because adding
  // 1 to undefined gives NaN.
  for (const { status } of rows) counts[status] += 1
  // The keys of `users` are the ids as text. If a user id came twice, the last status would win
  // here while `counts` would include both rows.
  return { users: Object.fromEntries(rows.map(({ userid, status }) => [userid, status])), counts }
}

export async function getOutlookAvailabilitySuggestedTimes(body: FreeBusyRequest) {
  const path = 'webapi/users/outlookavailabilitysuggestedtimes'
  const rows = rowsOf(await webapi<{ fromtime: string; totime: string }[]>(path, body))
  // These times are only parsed; the zone conversion of `findColleagues` is not applied.
  return rows.map(({ fromtime, totime }) => ({
    startdate: parseServerDate(fromtime),
    enddate: parseServerDate(totime),
  }))
}

/**
 * The default is worked out on each call, and only when `userid` is left out or undefined.
 */
export function saveUserProfilePicture(picture: string, userid = host().user().primaryUserId) {
  return serviceChange<unknown>('Services/UsersWS.svc/SaveProfilePicture', { picture, userid })
}

export function deleteUserProfilePicture(userId = host().authkit().userid) {
  return serviceChange<unknown>('Services/UsersWS.svc/DeleteProfilePicture', { userId })
}

export function registerNotificationToken(body: { fcm: { registrationtoken: string } }) {
  return webapiChange<unknown>('webapi/users/registerpushnotification', body)
}
