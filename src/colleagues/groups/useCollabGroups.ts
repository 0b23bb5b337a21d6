/*
 * Reads each group through the shared store and keeps the outcome in a reactive map, so that a
 * caller's rendering follows as answers arrive.
 */
import { shallowReactive, watch } from 'vue'
import type { CollabGroup } from '@/core/records/people/collabGroup'
import { useCollabGroupInfoStore } from '@/people/collabGroupInfoStore'

/** Loads groups by id. The getter returns undefined while loading, null if missing or failed. */
export function useCollabGroups(ids: () => readonly number[]) {
  const records = shallowReactive(new Map<number, CollabGroup | null>())

  watch(
    () => ids().join(),
    () => {
      for (const id of ids()) {
        // Only loaded groups are skipped. Those that are missing, failed or still loading are
        // asked for again when the ids change.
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
