/*
 * Builds two sets of calls about people and their groups, each bound to the `Client` it is given.
 * The first keeps its batched and kept readers in a closure, so each client has its own; the
 * second holds no state and mostly forwards the caller's body. Both use the same service paths for
 * users and contacts. Groups in the first set are read through `readGroups`, which turns picture
 * ids into addresses, while `rowsOf` unwraps the rows of a report.
 */
import { batchedRead, type RecordId } from '../server/batchedRead'
import { COLLAB_GROUP_TYPES, type CollabGroupType } from '../codes'
import { host } from '../host'
import { keptRead } from '../server/keptRead'
import type { CollabGroup, CollabGroupCategory, CollabGroupMember } from '../records/collabGroup'
import type { ColleagueBuilding } from '../records/colleagueBuilding'
import type { FoundColleague } from '../records/foundColleague'
import type { Organisation } from '../records/organisation'
import type { User, UserRecord } from '../records/user'
import {
  delegateAuthHeader,
  type Client,
  type HeaderRecord,
  type ReportQuery,
} from '../server/transport'

/** People whose id is known come with one. */
export type Person = UserRecord & { id: number }

/** The whole record, as the server keeps it. */
const FULL_USERS = 'Services/UsersWS.svc/GetFullUsersById'
/**
 * Serves `getUserById` in the first set and `searchUsersByIds` in the second, so a change of this
 * path affects both.
 */
const USERS = 'Services/UsersWS.svc/GetUsersById'
const CONTACTS = 'Services/UsersWS.svc/GetContacts'

export interface ContactSearch {
  search: string
  maxusers: number
  searchOnlySelectable?: boolean
}

interface GroupPage {
  orderBy?: string
  orderType?: string
  pageCount?: number
  pageOffset?: number
}

/** People and their groups as `internal-api` reads them. */
export function createPeopleEndpoints(client: Client) {
  const { baseAddress, service, webapi, report } = client

  const contacts = batchedRead(
    (userids: RecordId[]) => service<Person[]>(FULL_USERS, { userids }),
    ({ id }) => id,
  )
  // The ids it is given go into one `anyof` condition of a single report request, with no
  // splitting into pages.
  const lightContacts = batchedRead(
    (ids: RecordId[]) => rowsOf<Person>('usersandcontacts', { filter: [anyOf('id', ids)] }),
    ({ id }) => id,
  )
  // Adds `includenull: false` to the condition, where the read of group members below sends true.
  const groups = batchedRead(
    (ids: RecordId[]) =>
      readGroups({ filter: [{ ...anyOf('collabgroupid', ids), includenull: false }] }),
    ({ collabgroupid }) => collabgroupid,
  )
  // The loader makes no use of its argument. It is there so that `getCollabGroupCategories` can
  // hand the organisation's `dbtoken` to `keptRead` along with the call, so it has to stay in the
  // signature.
  const groupCategories = keptRead((_organisation: string) =>
    rowsOf<CollabGroupCategory>('collabgroupcategories'),
  )

  // A report carries its rows in `view`. The default turns a missing `view` into an empty list,
  // but applies to undefined only, not to null.
  async function rowsOf<Row>(view: string, query?: ReportQuery) {
    const { view: rows = [] } = await report<Row>(view, query)
    return rows
  }

  function getUserById(userids: number[]) {
    return service<Person[]>(USERS, { userids })
  }

  // Takes separate arguments and puts them into one body, unlike the function of the same name in
  // the second set. Only selectable people are asked for unless the caller passes false.
  async function getContacts(search: string, maxusers: number, searchOnlySelectable = true) {
    // An empty search text is answered here with no request.
    if (!search) return []
    return service<Person[]>(CONTACTS, { search, maxusers, searchOnlySelectable })
  }

  function getPublicAndPrivateContacts(filter: ReportQuery['filter'] = []) {
    return rowsOf<Person>('publicandprivatecontacts', { filter })
  }

  function saveContact(body: UserRecord) {
    return service<Person>('Services/UsersWS.svc/SaveUserSettings', body)
  }

  function userSave6(body: Partial<ReturnType<User['toSave6Request']>>) {
    return service<Person>('Services/UsersWS.svc/Save6', body)
  }

  function getOrganisations(headers?: HeaderRecord) {
    return webapi<Organisation[]>('webapi/organisations/getorganisations', {}, headers)
  }

  function saveNewOrganisation(body: { name: string }, headers?: HeaderRecord) {
    return webapi<Organisation>('webapi/organisations/saveorganisation', body, headers)
  }

  /** Groups carry the id of their picture, which becomes its address. */
  async function readGroups(query: ReportQuery) {
    // In the raw rows `avatar` is an id, not an address, hence the type that replaces the field of
    // `CollabGroup`.
    const rows = await rowsOf<Omit<CollabGroup, 'avatar'> & { avatar?: RecordId | null }>(
      'collabgroups',
      query,
    )
    // `avatar` is taken out of the copied fields first, so a group whose picture id is null, 0 or
    // missing ends up without the key. Id 12 becomes the base address followed by
    // `/webapi/Image/a/12`; without a base address the path starts at the root of the page's own
    // host.
    return rows.map(({ avatar, ...group }): CollabGroup => ({
      ...group,
      ...(avatar && { avatar: `${baseAddress() ?? ''}/webapi/Image/a/${avatar}` }),
    }))
  }

  // Can be called with no argument at all, and then asks for personal groups only. `groupTypes` is
  // split off so that just the paging fields reach `groupPage`.
  function getAllCollabGroups({
    groupTypes = [COLLAB_GROUP_TYPES.PERSONAL],
    ...page
  }: GroupPage & { groupTypes?: CollabGroupType[] } = {}) {
    return readGroups({ filter: [anyOf('grouptype', groupTypes)], ...groupPage(page) })
  }

  function searchCollabGroups({
    search,
    ...page
  }: GroupPage & { search: { fields: string[]; values: string[] } }) {
    return readGroups({ search, ...groupPage(page) })
  }

  /** Nothing for a type that has no members. */
  async function getCollabgroupmembersByGroupIds({
    groupIds = [],
    type = COLLAB_GROUP_TYPES.PUBLIC,
    pageCount = 1000,
    pageOffset = 0,
    orderType = 'a',
    withCount = true,
  }: Omit<GroupPage, 'orderBy'> & {
    groupIds?: number[]
    type?: CollabGroupType
    withCount?: boolean
  } = {}) {
    // Public and membership groups share one view. The wide key type lets any group type be looked
    // up, although only these three have an entry.
    const views: Record<number, string> = {
      [COLLAB_GROUP_TYPES.PUBLIC]: 'collabgroupmemberspublic',
      [COLLAB_GROUP_TYPES.MEMBERSHIP]: 'collabgroupmemberspublic',
      [COLLAB_GROUP_TYPES.PERSONAL]: 'collabgroupmemberspersonal',
    }
    const view = views[type]
    // Other types resolve to undefined without a request, which callers must tell apart from a
    // report that has no rows.
    if (!view) return undefined
    // An empty `groupIds` doesn't stop the request; it goes out with an empty list of values.
    const filter = [{ ...anyOf('collabgroupid', groupIds), includenull: true }]
    // Returns the whole report where the other reads of groups return bare rows, so callers take
    // the rows out of `view` themselves.
    return report<CollabGroupMember>(view, {
      filter,
      orderType,
      pageCount,
      pageOffset,
      withCount,
    })
  }

  /** How many of each group are in the office; nothing is known when that fails. */
  async function getCollabGroupInOffice(
    collabgroups: { collabgroupid: number; collabgrouptype: CollabGroupType }[],
    datefrom: string,
    dateto: string,
    headers?: HeaderRecord,
  ) {
    const path = 'webapi/collabgroups/collabgroupmembersinoffice'
    const body = { collabgroups, datefrom, dateto }
    // Because a rejection turns into an empty list, callers can't tell a failed request from an
    // answer without rows.
    return webapi<{ collabgroupid: number; percentinoffice: number }[]>(path, body, headers).catch(
      () => [],
    )
  }

  // The `read` functions are handed out detached from their readers, so they must not rely on
  // `this`.
  return {
    getContactById: contacts.read,
    getLightContactById: lightContacts.read,
    getUserById,
    getContacts,
    getPublicAndPrivateContacts,
    saveContact,
    userSave6,
    getOrganisations,
    saveNewOrganisation,
    getCollabGroupById: groups.read,
    getAllCollabGroups,
    searchCollabGroups,
    /** The same for everybody in an organisation, so they outlive a session there. */
    getCollabGroupCategories: () => groupCategories.readOrNothing(host().authkit().dbtoken ?? ''),
    getCollabgroupmembersByGroupIds,
    getCollabGroupInOffice,
  }
}

/**
 * The body for saving both public and personal groups; the method called, not only `grouptype`,
 * differs between the two.
 */
export interface CollabGroupSave {
  /** Null for a new group. */
  collabgroupid: number | null
  groupname: string
  category?: string
  grouptype: CollabGroupType
}

/** People and their groups as `api` reads and changes them. */
export function createApiPeopleEndpoints({ service, webapi }: Client) {
  function getUsersById(userids: number[]) {
    return service<Person[]>(FULL_USERS, { userids })
  }

  function searchUsersByIds(userids: number[]) {
    return service<Person[]>(USERS, { userids })
  }

  function getContacts(body: ContactSearch) {
    return service<Person[]>(CONTACTS, body)
  }

  /** The people whose accounts the signed-in person looks after. */
  function getFullManagedUsers() {
    return service<Person[]>('Services/UsersWS.svc/GetFullManagedUsers')
  }

  function deleteUser(userid: number) {
    return service<unknown>('Services/UsersWS.svc/Delete', { userid })
  }

  function getColleagueLocationsByDay(body: {
    date: string
    groups: number[]
    users: number[]
    includegroupmembers?: boolean
  }) {
    const path = 'webapi/users/colleagueslocationbyday'
    return webapi<{ buildings: ColleagueBuilding[] }>(path, body)
  }

  /** The dates are wall clocks, as `toServerIsoString` writes them. */
  function findColleagues(body: {
    from: string
    to: string
    userids: number[]
    collabgroupids: number[]
  }) {
    return webapi<FoundColleague[]>('webapi/users/findacolleague', body, delegateAuthHeader())
  }

  // Waits for the server but drops its answer; a rejection still reaches the caller. The type is
  // named `collaborativegrouptype` here, `collabgrouptype` in `GroupKey` and `grouptype` in
  // `CollabGroupSave`, so these bodies can't stand in for one another.
  async function deleteCollabGroup(body: {
    collabgroupid: number
    collaborativegrouptype: CollabGroupType
  }): Promise<void> {
    await webapi('webapi/collabgroups/deletecollabgroup', body)
  }

  // Makes a function instead of sending a request: `groupCall('deletecollabgroupavatar')` returns
  // one that calls `webapi/collabgroups/deletecollabgroupavatar`. The header is built inside that
  // inner function, so it belongs to the moment of each call and not to the time when the set was
  // created.
  function groupCall<Body extends object, Answer = unknown>(method: string) {
    return (body: Body) =>
      webapi<Answer>(`webapi/collabgroups/${method}`, body, delegateAuthHeader())
  }

  type GroupKey = { collabgroupid: number; collabgrouptype: CollabGroupType }

  return {
    getUsersById,
    searchUsersByIds,
    getContacts,
    getFullManagedUsers,
    deleteUser,
    getColleagueLocationsByDay,
    findColleagues,
    deleteCollabGroup,
    saveCollabGroupPublic: groupCall<CollabGroupSave, CollabGroup>('savecollabgrouppublic'),
    saveCollabGroupPersonal: groupCall<CollabGroupSave, CollabGroup>('savecollabgrouppersonal'),
    /** `image` is base64 text without the head of a data address. */
    saveCollabGroupAvatar: groupCall<GroupKey & { image: string }>('savecollabgroupavatar'),
    deleteCollabGroupAvatar: groupCall<GroupKey>('deletecollabgroupavatar'),
    saveCollabGroupMembersPublic: groupCall<CollabGroupMember[]>('savecollabgroupmemberspublic'),
    saveCollabGroupMembersPersonal: groupCall<CollabGroupMember[]>(
      'savecollabgroupmemberspersonal',
    ),
  }
}

/**
 * `as const` keeps the operator's type at the literal `anyof`; otherwise it would widen to any
 * string.
 */
function anyOf(field: string, values: unknown[]) {
  return { field, operator: 'anyof' as const, values }
}

/**
 * Fills in whatever paging the caller left out or passed as undefined. With `pageOffset: 2` alone,
 * the result has that offset, a `pageCount` of 1000 and ascending order by `groupname`.
 */
function groupPage({
  orderBy = 'groupname',
  orderType = 'a',
  pageCount = 1000,
  pageOffset = 0,
}: GroupPage) {
  return { orderBy, orderType, pageCount, pageOffset }
}
