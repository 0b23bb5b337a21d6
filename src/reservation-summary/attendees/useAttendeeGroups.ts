import { computed, shallowReactive, watch } from 'vue'
import { getCollabgroupmembersByGroupIds } from '@/core/endpoints/groups'
import {
  getFormattedCollabgroupsAndAttendees,
  getUniqueCollabGroupIdsFromAttendees,
} from '@/core/records/attendeeGroups'
import type { Attendee } from '@/core/records/attendee'
import type { CollabGroup } from '@/core/records/collabGroup'
import { useCollabGroupInfoStore } from '@/people/collabGroupInfoStore'

/** A group through which people were invited to a reservation. */
export interface InvitingGroup extends CollabGroup {
  invited: Attendee[]
  /** Who takes part and is in the group, however invited; unknown until its members are read. */
  taking?: Attendee[]
}

/** Those among the attendees who came by name, and the groups of the others. */
export function useAttendeeGroups(all: () => Attendee[], shown: () => Attendee[]) {
  const records = shallowReactive(new Map<number, CollabGroup>())
  const members = shallowReactive(new Map<number, Set<number>>())

  async function read(id: number) {
    const group = await useCollabGroupInfoStore().loadById(id)
    if (!group) return
    records.set(id, group)
    const answer = await getCollabgroupmembersByGroupIds({ groupIds: [id], type: group.grouptype })
    if (answer?.view) members.set(id, new Set(answer.view.map(({ userid }) => userid)))
  }

  const ids = computed(() => getUniqueCollabGroupIdsFromAttendees({ attendees: all() }))
  watch(
    () => ids.value.join(),
    () => {
      // The people are there without them, too.
      for (const id of ids.value) if (!members.has(id)) read(id).catch(console.error)
    },
    { immediate: true },
  )

  const sorted = computed(() => getFormattedCollabgroupsAndAttendees({ attendees: shown() }))
  const groups = computed((): InvitingGroup[] =>
    Array.from(sorted.value.groupAssigns).flatMap(([id, invited]) => {
      const group = records.get(id)
      const ofGroup = members.get(id)
      const taking = ofGroup && shown().filter(({ userid = 0 }) => ofGroup.has(userid))
      return group ? { ...group, invited, taking } : []
    }),
  )
  return { groups, direct: computed(() => sorted.value.directAssigns) }
}
