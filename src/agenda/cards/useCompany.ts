import { computed, shallowReactive, watchEffect } from 'vue'
import {
  getFormattedCollabgroupsAndAttendees,
  getRemainingAttendees,
} from '@/core/records/people/attendeeGroups'
import type { Attendee } from '@/core/records/people/attendee'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { useCollabGroupInfoStore } from '@/people/collabGroupInfoStore'
import { useContactInfoStore } from '@/people/contactInfoStore'

interface Options {
  /** How many groups and people are named, groups first. */
  most: number
  /** The id of a user to leave out. */
  exceptId?: number
}

/** A card's attendees: the first few groups and people, and the number of others. */
export function useCompany(reservation: () => ReservationOccurrence, options: () => Options) {
  const selection = computed(() => {
    const { exceptId } = options()
    return {
      attendees: reservation().attendees,
      excludeUserIds: exceptId === undefined ? [] : [exceptId],
    }
  })
  const assigned = computed(() => getFormattedCollabgroupsAndAttendees(selection.value))
  const groupIds = computed(() => [...assigned.value.groupAssigns.keys()])

  /** Ids of the groups that have loaded or failed. */
  const settled = shallowReactive(new Set<number>())
  watchEffect(() => {
    for (const id of groupIds.value)
      useCollabGroupInfoStore()
        .loadById(id)
        .catch(console.error)
        .finally(() => settled.add(id))
  })

  /** A loading group gets a placeholder; one that failed leaves its slot to individual people. */
  const groups = computed(() =>
    groupIds.value
      .flatMap((id) => {
        const group = useCollabGroupInfoStore().getCachedGroup(id)
        return group ?? (settled.has(id) ? [] : { collabgroupid: id, groupname: '', avatar: '' })
      })
      .sort((a, b) => a.groupname.localeCompare(b.groupname))
      .slice(0, options().most),
  )
  const people = computed(() =>
    assigned.value.directAssigns.slice(0, options().most - groups.value.length),
  )
  watchEffect(() => people.value.forEach(askFor))

  return {
    /** Pictures and names. */
    company: computed(() => [
      ...groups.value.map(({ groupname, avatar }) => ({
        name: groupname,
        img: avatar,
        isGroup: true,
      })),
      ...people.value.map((attendee) => ({ ...personOf(attendee), isGroup: false })),
    ]),
    othersCount: computed(
      () =>
        getRemainingAttendees({
          ...selection.value,
          shownCollabGroupIds: groups.value.map(({ collabgroupid }) => collabgroupid),
          shownAttendees: people.value,
        }).length,
    ),
  }
}

/** A picture and a name. The server doesn't always send the person along with the attendee. */
export function personOf({ user, userid }: Attendee) {
  const person = user?.name ? user : useContactInfoStore().getCachedContact(userid ?? 0)
  return { name: person?.name, img: person?.profilepic }
}

export function askFor({ user, userid }: Attendee) {
  if (!user?.name && userid) useContactInfoStore().loadById(userid).catch(console.error)
}
