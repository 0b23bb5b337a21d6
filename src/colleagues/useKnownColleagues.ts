import { computed } from 'vue'
import { useRecords } from '@/core/caches/useRecords'
import { useCollabGroupInfoStore } from '@/people/collabGroupInfoStore'
import { useContacts } from '@/people/useContacts'
import type { ChosenColleagues } from './chosenColleagues'

/**
 * Leaves out people and groups that the server no longer knows; after a failed read, nobody. Only
 * for showing: the stored list keeps them, since an incomplete answer looks the same.
 */
export function useKnownColleagues(chosen: () => ChosenColleagues) {
  const { loadById, getCachedGroup } = useCollabGroupInfoStore()
  const people = useContacts(() => chosen().users)
  const groups = useRecords(() => chosen().groups, loadById)

  return computed((): ChosenColleagues => {
    const { users, groups: groupIds } = chosen()
    return {
      users: people.state.value === 'loaded' ? users.filter((id) => people.contactOf(id)) : users,
      groups:
        groups.state.value === 'loaded' ? groupIds.filter((id) => getCachedGroup(id)) : groupIds,
    }
  })
}
