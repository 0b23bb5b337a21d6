import {
  ATTENDEE_LOCATION,
  ATTENDEE_RESPONSE_TYPE,
  ATTENDEE_SPECIFIED_LOCATION,
  ATTENDEE_TYPE,
  type AttendeeType,
} from '@/core/codes'
import type { Person } from '@/core/endpoints/people'
import { Attendee, type AttendeeCollabGroup } from '@/core/records/people/attendee'
import { isSame } from '@/core/records/recordCopy'

/** Immutable: each change returns a new list, which reuses the unchanged entries. */
export type AttendeeList = readonly Attendee[]

/** Where somebody attends: at one of the places, remotely, or in person without a place. */
export type Attendance = Pick<Attendee, 'physicallocation' | 'locationid'>

const { UNSPECIFIED } = ATTENDEE_SPECIFIED_LOCATION
export const inPerson = {
  physicallocation: ATTENDEE_LOCATION.PHYSICAL,
  locationid: UNSPECIFIED,
} as const
export const remotely = {
  physicallocation: ATTENDEE_LOCATION.REMOTE,
  locationid: UNSPECIFIED,
} as const

export function attendingAt(locationid: number): Attendance {
  return { ...inPerson, locationid }
}

/** The user id; external guests have none and are keyed by email address or name. */
export type PersonKey = number | string

export function personKey({ userid, user }: Attendee): PersonKey {
  return userid ?? user?.email ?? user?.name ?? ''
}

function among(people: readonly PersonKey[]) {
  const keys = new Set(people)
  return (attendee: Attendee) => keys.has(personKey(attendee))
}

function changed(attendee: Attendee, changes: Partial<Attendee>) {
  return new Attendee({ ...attendee, ...changes })
}

/** Invites a person directly, replacing any entry that they already have. */
export function invite(
  list: AttendeeList,
  person: Person,
  attendeetype: AttendeeType,
  attendance: Attendance,
): AttendeeList {
  const entry = new Attendee({
    ...attendance,
    userid: person.id,
    user: person,
    attendeetype,
    directassign: true,
    newestresponsetype: ATTENDEE_RESPONSE_TYPE.NONE,
  })
  return [...remove(list, [person.id]), entry]
}

/**
 * Invites members of a group. A member already invited through another group takes the new type and
 * place and keeps both groups; a member who is in `initial` gets their earlier response back.
 */
export function inviteMembers(
  list: AttendeeList,
  userids: readonly number[],
  group: AttendeeCollabGroup,
  attendeetype: AttendeeType,
  { attendance, initial }: { attendance: (userid: number) => Attendance; initial: AttendeeList },
): AttendeeList {
  const invited = userids.flatMap((userid) => {
    const former = list.find((attendee) => attendee.userid === userid)
    if (former?.directassign) return []
    const known = former ?? initial.find((attendee) => attendee.userid === userid)
    const others = former?.collabgroups.filter((other) => !isSameGroup(other, group)) ?? []
    return new Attendee({
      ...known,
      ...attendance(userid),
      userid,
      attendeetype,
      directassign: false,
      collabgroups: [...others, group],
      newestresponsetype: known?.newestresponsetype ?? ATTENDEE_RESPONSE_TYPE.NONE,
    })
  })
  return [...remove(list, invited.map(personKey)), ...invited]
}

export function remove(list: AttendeeList, people: readonly PersonKey[]): AttendeeList {
  const isGone = among(people)
  return list.filter((attendee) => !isGone(attendee))
}

/** Removes a group's invitation. People also invited directly or through another group stay. */
export function removeFromGroup(
  list: AttendeeList,
  people: readonly PersonKey[],
  group: AttendeeCollabGroup,
): AttendeeList {
  const isMeant = among(people)
  return list.flatMap((attendee) => {
    if (!isMeant(attendee) || attendee.directassign) return attendee
    const collabgroups = attendee.collabgroups.filter((other) => !isSameGroup(other, group))
    return collabgroups.length ? changed(attendee, { collabgroups }) : []
  })
}

/** Changes the attendee type. These people move to the end of the list, in the order given. */
export function moveTo(
  list: AttendeeList,
  people: readonly PersonKey[],
  attendeetype: AttendeeType,
): AttendeeList {
  const moved = people.flatMap((key) =>
    list
      .filter((attendee) => personKey(attendee) === key)
      .map((attendee) => changed(attendee, { attendeetype })),
  )
  return [...remove(list, people), ...moved]
}

export function attendFrom(
  list: AttendeeList,
  people: readonly PersonKey[],
  attendance: Attendance,
): AttendeeList {
  const isMeant = among(people)
  return list.map((attendee) => (isMeant(attendee) ? changed(attendee, attendance) : attendee))
}

/** Whether the same people take part in the same way, in whatever order. */
export function isSameList(one: AttendeeList, other: AttendeeList): boolean {
  if (one === other) return true
  const rest = new Map(other.map((attendee) => [personKey(attendee), attendee]))
  return (
    one.length === other.length &&
    one.every((attendee) => {
      const match = rest.get(personKey(attendee))
      return !!match && isSame(attendee.toJSON(), match.toJSON())
    })
  )
}

export function isInvitedWith(attendee: Attendee, collabgroupid: number) {
  return (
    !attendee.directassign &&
    attendee.collabgroups.some((group) => group.collabgroupid === collabgroupid)
  )
}

export function isRemote({ physicallocation }: Attendance) {
  return physicallocation === ATTENDEE_LOCATION.REMOTE
}

export function isOptional({ attendeetype }: Attendee) {
  return attendeetype === ATTENDEE_TYPE.OPTIONAL
}

function isSameGroup(one: AttendeeCollabGroup, other: AttendeeCollabGroup) {
  return one.collabgroupid === other.collabgroupid
}
