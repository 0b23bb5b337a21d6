import { defineStore } from 'pinia'
import { computed } from 'vue'
import { getFastLocations, getLocation, getLocationsGroupsList } from '@/core/endpoints/places'
import type { RecordId } from '@/core/server/batchedRead'
import { onCacheReset } from '@/core/caches/cacheResets'
import { deepFreeze } from '@/core/caches/deepFreeze'
import { keptValue } from '@/core/caches/keptValue'
import type { LocationRecord } from '@/core/records/places/location'
import { recordsById } from '@/core/caches/recordsById'

/** Places by id, and the lists of all places and of all groups of places. */
export const useLocationInfoStore = defineStore('location-info', () => {
  const locations = recordsById<LocationRecord>(getLocation)
  const fastLocations = keptValue(getFastLocations)
  const groups = keptValue(readGroups)
  const groupsById = computed(
    () => new Map(groups.value.value?.map((group) => [String(group.id), group])),
  )

  async function readGroups() {
    const rows = await getLocationsGroupsList()
    return rows.map((row) => deepFreeze<LocationRecord>({ ...row, fieldsValues: {} }))
  }

  /** The cached place or group, without a request. Reactive. */
  function getCachedLocation(id: RecordId): LocationRecord | null {
    return locations.getCached(id) ?? groupsById.value.get(String(id)) ?? null
  }

  function updateCache(records: readonly LocationRecord[]) {
    for (const record of records) locations.put(record.id, deepFreeze(record))
  }

  /**
   * The location followed by its ancestors. With several `pids`, the location is repeated before
   * the chain of each. Empty for an unknown id.
   */
  async function loadAllParents(id: RecordId): Promise<LocationRecord[]> {
    const location = await locations.loadById(id)
    if (!location) return []
    const lists = await Promise.all((location.pids ?? []).map(loadAllParents))
    const known = lists.filter((list) => list.length)
    return known.length ? known.flatMap((list) => [location, ...list]) : [location]
  }

  function resetCache() {
    locations.forgetAll()
    fastLocations.forget()
    groups.forget()
  }
  onCacheReset('location-info', resetCache)

  return {
    loadById: locations.loadById,
    getCachedLocation,
    updateCache,
    loadAllParents,
    loadFastLocations: async () => (await fastLocations.read()) ?? [],
    getCachedFastLocations: () => fastLocations.value.value,
    /** Call after places have changed. The old list stays until the new one arrives. */
    reloadFastLocations: async () => (await fastLocations.reload()) ?? [],
    /** Empty until loaded. */
    groups: computed(() => groups.value.value ?? []),
    getLocationsGroupsList: async () => (await groups.read()) ?? [],
    resetCache,
  }
})
