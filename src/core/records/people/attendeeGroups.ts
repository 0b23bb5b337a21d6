/** Attendees as lists show them: by the groups through which they were invited. */

import { ATTENDEE_TYPE } from '@/core/codes'
import type { Attendee } from './attendee'

interface Selection {
  attendees?: readonly Attendee[]
  excludeHosts?: boolean
  excludeUserIds?: readonly number[]
}

/** Attendees by `collabgroupid`, some under several, and those who were invited by name. */
export function getFormattedCollabgroupsAndAttendees(selection: Selection) {
  const groupAssigns = new Map<number, Attendee[]>()
  const directAssigns: Attendee[] = []
  for (const attendee of selected(selection)) {
    if (attendee.directassign || !attendee.collabgroups.length) {
      directAssigns.push(attendee)
      continue
    }
    for (const { collabgroupid } of attendee.collabgroups) {
      const members = groupAssigns.get(collabgroupid)
      if (members) members.push(attendee)
      else groupAssigns.set(collabgroupid, [attendee])
    }
  }
  return { groupAssigns, directAssigns }
}

export function getUniqueCollabGroupIdsFromAttendees(selection: Selection): number[] {
  return [...getFormattedCollabgroupsAndAttendees(selection).groupAssigns.keys()]
}

/** The attendees that aren't shown yet, either by name or within a shown group. */
export function getRemainingAttendees({
  shownCollabGroupIds = [],
  shownAttendees = [],
  ...selection
}: Selection & {
  shownCollabGroupIds?: readonly number[]
  shownAttendees?: readonly Attendee[]
}): Attendee[] {
  const shownUserIds = new Set(shownAttendees.map(({ userid }) => userid))
  return selected(selection).filter(
    ({ userid, directassign, collabgroups }) =>
      !shownUserIds.has(userid) &&
      (directassign ||
        !collabgroups.some(({ collabgroupid }) => shownCollabGroupIds.includes(collabgroupid))),
  )
}

/** Required attendees before optional ones, and of each those who accepted first; no hosts. */
export function sortAttendees(attendees: readonly Attendee[] = []): Attendee[] {
  return [ATTENDEE_TYPE.REQUIRED, ATTENDEE_TYPE.OPTIONAL].flatMap((type) => {
    const ofType = attendees.filter((attendee) => attendee.attendeetype === type)
    return [
      ...ofType.filter((attendee) => attendee.hasAccepted),
      ...ofType.filter((attendee) => !attendee.hasAccepted),
    ]
  })
}

function selected({
  attendees = [],
  excludeHosts = false,
  excludeUserIds = [],
}: Selection): Attendee[] {
  return attendees.filter(
    (attendee) =>
      !(excludeHosts && attendee.isHost) &&
      !(attendee.userid !== undefined && excludeUserIds.includes(attendee.userid)),
  )
}
