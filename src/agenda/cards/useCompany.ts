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
  /** Who isn't counted. */
  exceptId?: number
}

/** Who takes part in a reservation, as a card names them: the first ones, and how many others. */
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

  /** Groups whose reading has come to an end. */
  const settled = shallowReactive(new Set<number>())
  watchEffect(() => {
    for (const id of groupIds.value)
      useCollabGroupInfoStore()
        .loadById(id)
        .catch(console.error)
        .finally(() => settled.add(id))
  })

  /** Those on their way keep their room; people stand in for those that can't be read. */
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
