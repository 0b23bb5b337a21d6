import { defineStore } from 'pinia'
import { computed, shallowReactive, shallowRef, watch } from 'vue'
import { onCacheReset } from '@/core/caches/cacheResets'
import { deepFreeze } from '@/core/caches/deepFreeze'
import { getContacts, getUsersById, type ContactSearch } from '@/core/endpoints/people'
import type { UserRecord } from '@/core/records/people/user'
import { useUserStore } from './userStore'

/** The people whom the signed-in person has searched for or met. */
export const useContactsStore = defineStore('contacts', () => {
  // A new map for each session: an answer to a former one goes into a map that nobody reads.
  const cache = shallowRef(emptyCache())

  watch(
    () => useUserStore().primaryUser,
    (user) => user && updateCache([user]),
    { immediate: true, flush: 'sync' },
  )

  function getCachedContacts(ids: readonly (number | string)[]): UserRecord[] {
    return ids.flatMap((id) => cache.value.get(String(id)) ?? [])
  }

  /** Adds those who are new; nobody who is here is replaced. */
  function updateCache(people: readonly UserRecord[], into = cache.value) {
    for (const person of people) {
      const key = String(person.id)
      if (!into.has(key)) into.set(key, deepFreeze(person))
    }
  }

  async function searchContacts(body: ContactSearch) {
    const into = cache.value
    const found = await getContacts(body)
    updateCache(found, into)
    return found
  }

  /** The known ones first, then those that had to be read. */
  async function getContactsByIds(ids: readonly number[]) {
    const into = cache.value
    const known = getCachedContacts(ids)
    const missing = ids.filter((id) => !into.has(String(id)))
    if (!missing.length) return known
    const read = await getUsersById(missing)
    updateCache(read, into)
    return [...known, ...read]
  }

  function resetCache() {
    cache.value = emptyCache()
  }
  onCacheReset('contacts', resetCache)

  return {
    allContacts: computed(() => Array.from(cache.value.values())),
    getCachedContacts,
    updateCache: (people: readonly UserRecord[]) => updateCache(people),
    searchContacts,
    getContactsByIds,
    resetCache,
  }
})

function emptyCache() {
  return shallowReactive(new Map<string, Readonly<UserRecord>>())
}
