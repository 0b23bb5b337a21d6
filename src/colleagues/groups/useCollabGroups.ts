import { shallowReactive, watch } from 'vue'
import type { CollabGroup } from '@/core/records/people/collabGroup'
import { useCollabGroupInfoStore } from '@/people/collabGroupInfoStore'

/** The records of groups, read at once: nothing while one is read, null for one that isn't there. */
export function useCollabGroups(ids: () => readonly number[]) {
  const records = shallowReactive(new Map<number, CollabGroup | null>())

  watch(
    () => ids().join(),
    () => {
      for (const id of ids()) {
        if (records.get(id)) continue
        useCollabGroupInfoStore()
          .loadById(id)
          .catch((error: unknown) => {
            console.error(error)
            return null
          })
          .then((group) => records.set(id, group))
      }
    },
    { immediate: true },
  )

  return (id: number) => records.get(id)
}
