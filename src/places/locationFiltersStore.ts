import { defineStore } from 'pinia'
import { computed } from 'vue'
import { onCacheReset } from '@/core/caches/cacheResets'
import { keptValue } from '@/core/caches/keptValue'
import { getLocationFilters2 } from '@/core/endpoints/placeSearch'
import { getLocationHierarchy } from '@/core/endpoints/places'
import type { FastLocation } from '@/core/places/fastLocation'
import { expandSelectedGroups, treeOfTypes } from '@/core/places/locationSelection'
import { useBookingFormsStore } from '@/organisation/bookingFormsStore'
import type { StoredFilter } from '@/profile/storedFilter'
import { filterKey, useUserProfileStore } from '@/profile/userProfileStore'

/** Data for the place search: the tree of all places, the filter fields and the stored filters. */
export const useLocationFiltersStore = defineStore('location-filters', () => {
  const filters = keptValue(getLocationFilters2)
  const hierarchy = keptValue(getLocationHierarchy)

  function resetCache() {
    filters.forget()
    hierarchy.forget()
  }
  onCacheReset('location-filters', resetCache)

  /** The field that hides a place from searches. */
  const hiddenfieldid = computed(
    () => filters.value.value?.find(({ fieldname }) => fieldname === 'locationHidden')?.id,
  )

  /** The places of a form's search filter, as pickers show them. */
  function getHierarchyTree(rows: readonly FastLocation[], resourcetypes: readonly number[] = []) {
    const hidden = hiddenfieldid.value
    return treeOfTypes(
      rows,
      resourcetypes,
      (row) => hidden !== undefined && Boolean(row.fieldsValues[hidden]),
    )
  }

  /** Search filters by form id. */
  const allFilters = computed((): Record<number, StoredFilter> => {
    const { profileCfk } = useUserProfileStore()
    return Object.fromEntries(
      (useBookingFormsStore().forms ?? []).map(({ id }) => [id, profileCfk(id)]),
    )
  })

  /** Adds newly created places to each stored filter that selects their group. */
  async function checkAndExpandLocationHierarchy() {
    const [rows] = await Promise.all([hierarchy.read(), filters.read()])
    const { profile } = useUserProfileStore()
    const saves = Object.entries(allFilters.value).map(async ([form, filter]) => {
      const { locationfilter = [], resourcetypefilter = [] } = filter
      if (!locationfilter.length) return
      const tree = getHierarchyTree(rows ?? [], resourcetypefilter.map(Number))
      const { selection, hasChanged } = expandSelectedGroups(locationfilter, tree)
      if (!hasChanged) return
      await profile.setKey(filterKey(Number(form)), { ...filter, locationfilter: selection })
    })
    await Promise.all(saves)
  }

  return {
    getLocationFilters2: async () => (await filters.read()) ?? [],
    getLocationHierarchy: async () => (await hierarchy.read()) ?? [],
    /** Null until they have been read. */
    _locationFilters: computed(() => filters.value.value),
    cachedLocationHierarchy: computed(() => hierarchy.value.value),
    hiddenfieldid,
    getHierarchyTree,
    allFilters,
    checkAndExpandLocationHierarchy,
    resetCache,
  }
})
