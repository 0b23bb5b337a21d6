import type { Attendee } from '@/core/records/people/attendee'
import {
  getFormattedCollabgroupsAndAttendees,
  getRemainingAttendees,
  sortAttendees,
} from '@/core/records/people/attendeeGroups'
import type { CollabGroup } from '@/core/records/people/collabGroup'

const MAX_SUMMARY_ITEMS_ALLOWED = 6

/** As many as fit, leaving a row for the number of the others where there are more. */
function fitting<T>(items: readonly T[], total = items.length, others = 0): T[] {
  const room = MAX_SUMMARY_ITEMS_ALLOWED - others
  return items.slice(0, total > room ? Math.max(room - 1, 0) : room)
}

export function hostsToShow(hosts: readonly Attendee[]) {
  const people = fitting(hosts)
  return { groups: [], people, remaining: hosts.length - people.length }
}

/** Groups first, then those who were invited by name, and how many there are besides. */
export function attendeesToShow(
  attendees: readonly Attendee[],
  groups: readonly CollabGroup[],
  excludeHosts: boolean,
) {
  const { groupAssigns, directAssigns } = getFormattedCollabgroupsAndAttendees({
    attendees,
    excludeHosts,
  })
  const invited = groups
    .filter(({ collabgroupid }) => groupAssigns.has(collabgroupid))
    .toSorted((a, b) => a.groupname.localeCompare(b.groupname))
  const isAll = invited.length + directAssigns.length <= MAX_SUMMARY_ITEMS_ALLOWED
  const shownGroups = isAll ? invited : invited.slice(0, MAX_SUMMARY_ITEMS_ALLOWED - 1)
  const people = fitting(sortAttendees(directAssigns), directAssigns.length, shownGroups.length)
  return {
    groups: shownGroups.map((group) => ({
      group,
      members: groupAssigns.get(group.collabgroupid) ?? [],
    })),
    people,
    remaining: getRemainingAttendees({
      attendees,
      excludeHosts,
      shownAttendees: people,
      shownCollabGroupIds: shownGroups.map(({ collabgroupid }) => collabgroupid),
    }).length,
  }
}
