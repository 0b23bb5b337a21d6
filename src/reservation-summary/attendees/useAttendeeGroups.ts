import { computed, shallowReactive, watch } from 'vue'
import { useCollabGroups } from '@/colleagues/groups/useCollabGroups'
import { getCollabgroupmembersByGroupIds } from '@/core/endpoints/groups'
import {
  getFormattedCollabgroupsAndAttendees,
  getUniqueCollabGroupIdsFromAttendees,
} from '@/core/records/people/attendeeGroups'
import type { Attendee } from '@/core/records/people/attendee'
import type { CollabGroup } from '@/core/records/people/collabGroup'

/** A group through which people were invited to a reservation. */
export interface InvitingGroup extends CollabGroup {
  invited: Attendee[]
  /** Attendees who are members, however they were invited; undefined until the members load. */
  taking?: Attendee[]
  /** Members who were invited by name. */
  byName: Attendee[]
}

/** Splits the attendees into those invited by name and the groups that the rest came with. */
export function useAttendeeGroups(all: () => Attendee[], shown: () => Attendee[]) {
  const members = shallowReactive(new Map<number, Set<number>>())

  const ids = computed(() => getUniqueCollabGroupIdsFromAttendees({ attendees: all() }))
  const recordOf = useCollabGroups(() => ids.value)
  const known = computed(() => ids.value.flatMap((id) => recordOf(id) ?? []))

  async function readMembers({ collabgroupid, grouptype }: CollabGroup) {
    const answer = await getCollabgroupmembersByGroupIds({
      groupIds: [collabgroupid],
      type: grouptype,
    })
    if (answer?.view) members.set(collabgroupid, new Set(answer.view.map(({ userid }) => userid)))
  }
  watch(
    known,
    (groups, former = []) => {
      // Only log a failure: the attendees are listed even without the member lists.
      for (const group of groups)
        if (!former.includes(group)) readMembers(group).catch(console.error)
    },
    { immediate: true },
  )

  const sorted = computed(() => getFormattedCollabgroupsAndAttendees({ attendees: shown() }))
  const groups = computed((): InvitingGroup[] =>
    Array.from(sorted.value.groupAssigns).flatMap(([id, invited]) => {
      const group = recordOf(id)
      const ofGroup = members.get(id)
      const isMember = ({ userid = 0 }: Attendee) => !!ofGroup?.has(userid)
      const taking = ofGroup && shown().filter(isMember)
      const byName = sorted.value.directAssigns.filter(isMember)
      return group ? { ...group, invited, taking, byName } : []
    }),
  )
  /** Invited by name, or through a group that can't be loaded, such as a colleague's own. */
  const direct = computed(() => {
    const { groupAssigns, directAssigns } = sorted.value
    const unknown = [...groupAssigns].filter(([id]) => recordOf(id) === null)
    return [...new Set([...directAssigns, ...unknown.flatMap(([, invited]) => invited)])]
  })

  return { groups, direct }
}
