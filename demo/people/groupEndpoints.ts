/*
 * Lists groups, changes them and works out how many of their members come to the office. Reads are
 * limited to groups that the caller may see. Changes to an existing group pass through
 * findToChange, which returns the stored object itself, so assigning to its fields is enough to
 * keep the change. Members are stored as ids within their group and become one record each only in
 * the answer.
 */
import { COLLAB_GROUP_TYPES, type CollabGroupType } from '@/core/codes'
import { DAY, startOfDay } from '../dates'
import { forbidden, notFound, ServerError, type Call, type Endpoints } from '../endpoint'
import { readPicture } from '../pictures'
import type { Views } from '../views'
import { canSeeGroup, groupCategories, type Group } from './groups'
import { ADMINISTRATORS } from './people'
import { dayOf } from './workStatus'

export const groupViews: Views = {
  collabgroups: (call) => groupsFor(call).map(groupRecord),
  collabgroupcategories: () => groupCategories,
  collabgroupmemberspublic: (call) =>
    membersOf(groupsFor(call).filter(({ type }) => type !== COLLAB_GROUP_TYPES.PERSONAL)),
  collabgroupmemberspersonal: (call) =>
    membersOf(groupsFor(call).filter(({ type }) => type === COLLAB_GROUP_TYPES.PERSONAL)),
}

export const groupEndpoints: Endpoints = {
  'webapi/collabgroups/savecollabgrouppublic': (call) => saveGroup(call, COLLAB_GROUP_TYPES.PUBLIC),
  'webapi/collabgroups/savecollabgrouppersonal': (call) =>
    saveGroup(call, COLLAB_GROUP_TYPES.PERSONAL),
  'webapi/collabgroups/savecollabgroupmemberspublic': saveMembers,
  'webapi/collabgroups/savecollabgroupmemberspersonal': saveMembers,
  'webapi/collabgroups/savecollabgroupavatar': (call) => {
    const group = findToChange(call, call.body.number('collabgroupid'))
    group.picture = readPicture(call.body.text('image'))
    return groupRecord(group)
  },
  'webapi/collabgroups/deletecollabgroupavatar': (call) => {
    const group = findToChange(call, call.body.number('collabgroupid'))
    group.picture = undefined
    return groupRecord(group)
  },
  'webapi/collabgroups/deletecollabgroup': (call) => {
    const group = findToChange(call, call.body.number('collabgroupid'))
    call.organisation.groups.delete(group.id)
    return undefined
  },
  'webapi/collabgroups/collabgroupmembersinoffice': (call) => {
    const { organisation, body } = call
    const first = startOfDay(body.time('datefrom'))
    // Both ends are included, so the cap allows 32 days at most. A last day before the first skips
    // the loop below and gives 0 percent.
    const last = Math.min(startOfDay(body.time('dateto')), first + 31 * DAY)
    return body.records('collabgroups').flatMap((asked) => {
      const group = organisation.groups.get(asked.number('collabgroupid'))
      if (!group || !canSeeGroup(group, call.person.id)) return []
      // One day in any building is enough to count as present, so the search ends at the first
      // such day.
      const present = group.members.filter((id) => {
        const person = organisation.people.get(id)
        if (!person) return false
        for (let day = first; day <= last; day += DAY) {
          if (dayOf(organisation, person, day).buildings.length) return true
        }
        return false
      })
      // Two of three members give 67. An empty group divides by 1 and gives 0.
      const percentinoffice = Math.round((100 * present.length) / (group.members.length || 1))
      return { collabgroupid: group.id, percentinoffice }
    })
  },
}

function groupsFor({ organisation, person }: Call) {
  return [...organisation.groups.values()].filter((group) => canSeeGroup(group, person.id))
}

function groupRecord({ id, name, type, category, members, picture }: Group) {
  // The avatar is the group's id, which tells that there is a picture without sending its base64
  // text along.
  return {
    collabgroupid: id,
    groupname: name,
    grouptype: type,
    category,
    membercount: members.length,
    avatar: picture ? id : null,
  }
}

function membersOf(groups: Group[]) {
  return groups.flatMap(({ id, members }) =>
    members.map((userid) => ({ collabgroupid: id, userid })),
  )
}

function findToChange(call: Call, id: number) {
  const group = call.organisation.groups.get(id)
  // A group that the caller can't see is answered like one that doesn't exist, so its presence
  // isn't given away. This holds for administrators too: somebody else's personal group stops
  // here, before their right is looked at.
  if (!group || !canSeeGroup(group, call.person.id)) throw notFound('This group doesn’t exist.')
  const isOwn = group.owner === call.person.id
  if (!isOwn && !call.me.groups.includes(ADMINISTRATORS)) {
    throw forbidden(`Only administrators can change “${group.name}”.`)
  }
  return group
}

function saveGroup(call: Call, type: CollabGroupType) {
  const { organisation, body, person, me } = call
  const name = body.text('groupname').trim()
  if (!name) throw new ServerError('A group needs a name.')
  const category = groupCategories.find(
    ({ collabgroupcategoryid }) => collabgroupcategoryid === body.text('category'),
  )
  let group: Group
  // An id of 0 makes a new group. An existing one keeps its type, whichever of the two endpoints
  // was called.
  if (body.number('collabgroupid')) group = findToChange(call, body.number('collabgroupid'))
  else {
    const isPersonal = type === COLLAB_GROUP_TYPES.PERSONAL
    if (!isPersonal && !me.groups.includes(ADMINISTRATORS)) {
      throw forbidden('Only administrators can make groups for everybody.')
    }
    // One above the highest id in use: 9 gives 10. The 0 lets an empty map start at 1.
    const id = Math.max(0, ...organisation.groups.keys()) + 1
    group = { id, name, type, category: '', members: [], ...(isPersonal && { owner: person.id }) }
    organisation.groups.set(id, group)
  }
  group.name = name
  // An unknown category falls back to the first one, also when an existing group is changed.
  group.category =
    category?.collabgroupcategoryid ?? groupCategories[0]?.collabgroupcategoryid ?? ''
  return groupRecord(group)
}

/** Replaces all members. An empty list is refused, since only its entries name the group. */
function saveMembers(call: Call) {
  const entries = call.body.items().filter((entry) => entry.has('collabgroupid'))
  // One request can carry several groups, so their ids are collected first and each group then
  // gets its own entries.
  const ids = new Set(entries.map((entry) => entry.number('collabgroupid')))
  if (!ids.size) throw new ServerError('A group needs at least one member.')
  for (const id of ids) {
    const members = entries
      .filter((entry) => entry.number('collabgroupid') === id)
      .map((entry) => entry.number('userid'))
    const group = findToChange(call, id)
    // Repeated and unknown ids are dropped: 4, 4, 7 becomes 4, 7 if both people exist.
    group.members = [...new Set(members)].filter((userid) => call.organisation.people.has(userid))
  }
  return {}
}
