import { COLLAB_GROUP_TYPES, type CollabGroupType } from '../codes'
import { host } from '../host'
import type {
  CollabGroup,
  CollabGroupCategory,
  CollabGroupMember,
} from '../records/people/collabGroup'
import { batchedRead, type RecordId } from '../server/batchedRead'
import { HOSTDOMAIN } from '../server/hostDomain'
import { keptRead } from '../server/keptRead'
import {
  anyOf,
  delegateAuthHeader,
  type HeaderRecord,
  report,
  type ReportQuery,
  reportRows,
  webapi,
  webapiChange,
} from '../server/transport'

interface GroupPage {
  orderBy?: string
  orderType?: string
  pageCount?: number
  pageOffset?: number
}

export interface CollabGroupSave {
  /** Null for a new group. */
  collabgroupid: number | null
  groupname: string
  category?: string
  grouptype: CollabGroupType
}

/** The maximum number of rows per request. */
const PAGE = 1000

type GroupKey = { collabgroupid: number; collabgrouptype: CollabGroupType }

const groups = batchedRead(
  (ids: RecordId[]) =>
    readGroups({ filter: [{ ...anyOf('collabgroupid', ids), includenull: false }] }),
  ({ collabgroupid }) => collabgroupid,
)

const groupCategories = keptRead(
  (_organisation: string) => reportRows<CollabGroupCategory>('collabgroupcategories'),
  { outlivesSession: true },
)

export const getCollabGroupById = groups.read

/** Cached per organisation, also across logouts: they are the same for all its users. */
export function getCollabGroupCategories() {
  return groupCategories.readOrNothing(host().authkit().dbtoken ?? '')
}

export function getAllCollabGroups({
  groupTypes = [COLLAB_GROUP_TYPES.PERSONAL],
  ...page
}: GroupPage & { groupTypes?: CollabGroupType[] } = {}) {
  return readGroups({ filter: [anyOf('grouptype', groupTypes)], ...groupPage(page) })
}

/** Like `getAllCollabGroups`, but fetches every page. */
export async function getEveryCollabGroup(groupTypes: CollabGroupType[]) {
  const groups: CollabGroup[] = []
  for (;;) {
    const page = await getAllCollabGroups({ groupTypes, pageOffset: groups.length })
    groups.push(...page)
    if (page.length < PAGE) return groups
  }
}

export function searchCollabGroups({
  search,
  ...page
}: GroupPage & { search: { fields: string[]; values: string[] } }) {
  return readGroups({ search, ...groupPage(page) })
}

/** Undefined for a group type that has no member list. */
export async function getCollabgroupmembersByGroupIds({
  groupIds = [],
  type = COLLAB_GROUP_TYPES.PUBLIC,
  pageCount = PAGE,
  pageOffset = 0,
  orderType = 'a',
  withCount = true,
}: Omit<GroupPage, 'orderBy'> & {
  groupIds?: number[]
  type?: CollabGroupType
  withCount?: boolean
} = {}) {
  const views: Record<number, string> = {
    [COLLAB_GROUP_TYPES.PUBLIC]: 'collabgroupmemberspublic',
    [COLLAB_GROUP_TYPES.MEMBERSHIP]: 'collabgroupmemberspublic',
    [COLLAB_GROUP_TYPES.PERSONAL]: 'collabgroupmemberspersonal',
  }
  const view = views[type]
  if (!view) return undefined
  const filter = [{ ...anyOf('collabgroupid', groupIds), includenull: true }]
  return report<CollabGroupMember>(view, {
    filter,
    orderType,
    pageCount,
    pageOffset,
    withCount,
  })
}

/** Everybody in a group, however many pages that takes; in the server's order. */
export async function getGroupMemberIds(groupId: number, type: CollabGroupType) {
  const members: CollabGroupMember[] = []
  for (;;) {
    const page = await getCollabgroupmembersByGroupIds({
      groupIds: [groupId],
      type,
      pageOffset: members.length,
    })
    const view = page?.view ?? []
    const rowcount = page?.rowcount
    members.push(...view)
    const isAll = rowcount === undefined ? view.length < PAGE : members.length >= rowcount
    if (isAll) return [...new Set(members.map(({ userid }) => userid))]
    // Fail, because saving a truncated list would remove the missing members from the group.
    if (!view.length) throw new Error(`Only ${members.length} of ${rowcount} members came`)
  }
}

/** The percentage of each group that is in the office; empty on failure. */
export async function getCollabGroupInOffice(
  collabgroups: { collabgroupid: number; collabgrouptype: CollabGroupType }[],
  datefrom: string,
  dateto: string,
  headers?: HeaderRecord,
) {
  const path = 'webapi/collabgroups/collabgroupmembersinoffice'
  const body = { collabgroups, datefrom, dateto }
  return webapi<{ collabgroupid: number; percentinoffice: number }[]>(path, body, headers).catch(
    () => [],
  )
}

export async function deleteCollabGroup(body: {
  collabgroupid: number
  collaborativegrouptype: CollabGroupType
}): Promise<void> {
  await webapiChange('webapi/collabgroups/deletecollabgroup', body)
}

export const saveCollabGroupPublic = groupCall<CollabGroupSave, CollabGroup>(
  'savecollabgrouppublic',
)
export const saveCollabGroupPersonal = groupCall<CollabGroupSave, CollabGroup>(
  'savecollabgrouppersonal',
)
/** `image` is base64, without the data URL prefix. */
export const saveCollabGroupAvatar = groupCall<GroupKey & { image: string }>(
  'savecollabgroupavatar',
)
export const deleteCollabGroupAvatar = groupCall<GroupKey>('deletecollabgroupavatar')
export const saveCollabGroupMembersPublic = groupCall<CollabGroupMember[]>(
  'savecollabgroupmemberspublic',
)
export const saveCollabGroupMembersPersonal = groupCall<CollabGroupMember[]>(
  'savecollabgroupmemberspersonal',
)

function groupCall<Body extends object, Answer = unknown>(method: string) {
  return (body: Body) =>
    webapiChange<Answer>(`webapi/collabgroups/${method}`, body, delegateAuthHeader())
}

/** Loads groups and turns each `avatar` from an image id into a URL. */
async function readGroups(query: ReportQuery) {
  const rows = await reportRows<Omit<CollabGroup, 'avatar'> & { avatar?: RecordId | null }>(
    'collabgroups',
    query,
  )
  return rows.map(({ avatar, ...group }): CollabGroup => ({
    ...group,
    ...(avatar && { avatar: `${HOSTDOMAIN.value ?? ''}/webapi/Image/a/${avatar}` }),
  }))
}

function groupPage({
  orderBy = 'groupname',
  orderType = 'a',
  pageCount = PAGE,
  pageOffset = 0,
}: GroupPage) {
  return { orderBy, orderType, pageCount, pageOffset }
}
