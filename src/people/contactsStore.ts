import { defineStore } from 'pinia'
import { computed, shallowReactive, shallowRef, watch } from 'vue'
import { onCacheReset } from '@/core/caches/cacheResets'
import { deepFreeze } from '@/core/caches/deepFreeze'
import { getContacts, getUsersById, type ContactSearch } from '@/core/endpoints/people'
import type { UserRecord } from '@/core/records/people/user'
import { useUserStore } from './userStore'

/** A cache of the signed-in user and of the people that were searched for or loaded. */
export const useContactsStore = defineStore('contacts', () => {
  // Replaced on reset, so that a late response from an earlier session goes into the old map.
  const cache = shallowRef(emptyCache())

  watch(
    () => useUserStore().primaryUser,
    (user) => user && updateCache([user]),
    { immediate: true, flush: 'sync' },
  )

  function getCachedContacts(ids: readonly (number | string)[]): UserRecord[] {
    return ids.flatMap((id) => cache.value.get(String(id)) ?? [])
  }

  /** Adds people who aren't cached yet; existing entries are never replaced. */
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

  /** Returns the cached people first, then the newly loaded ones. */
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
