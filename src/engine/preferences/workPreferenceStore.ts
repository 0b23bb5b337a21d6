import { defineStore } from 'pinia'
import { computed, reactive, ref } from 'vue'
import { onCacheReset } from '@/core/caches/cacheResets'
import { keptValue } from '@/core/caches/keptValue'
import * as automaticBooking from '@/core/endpoints/automaticBooking'
import type { LocationPreferenceNode } from '@/core/records/automaticBooking'
import { saveBody } from './saveBody'

/**
 * What somebody prefers of the desks that are booked for them, as a draft: their pages change it, and
 * it lasts until they are left.
 */
export const useWorkPreferenceStore = defineStore('work-preference', () => {
  const preferences = keptValue(async () => reactive(await automaticBooking.loadPreferences()))
  const settings = keptValue(async () => reactive(await automaticBooking.loadSettings()))
  const locations = keptValue(automaticBooking.loadUserLocationsHierarchy)
  const hasNewLocations = ref(false)

  function changeLocations(tree: LocationPreferenceNode[]) {
    locations.value.value = tree
    hasNewLocations.value = true
  }

  async function saveWorkPreference() {
    const { value } = preferences.value
    if (!value) throw new Error('There are no preferences yet')
    const tree = hasNewLocations.value ? locations.value.value : undefined
    await automaticBooking.savePreferences(saveBody(value, settings.value.value, tree ?? undefined))
  }

  /** Reads everything afresh, since the server takes all preferences or none. */
  async function saveReviewFrequency(recur: number) {
    const [current, { prefslastupdated, ...others }] = await Promise.all([
      automaticBooking.loadPreferences(),
      automaticBooking.loadSettings(),
    ])
    const changed = { ...others, prefslastupdated: { ...prefslastupdated, recur } }
    await automaticBooking.savePreferences(saveBody(current, changed))
  }

  function forgetDraft() {
    preferences.forget()
    settings.forget()
    locations.forget()
    hasNewLocations.value = false
  }
  onCacheReset('work-preference', forgetDraft)

  return {
    preferences: computed(() => preferences.value.value),
    settings: computed(() => settings.value.value),
    locations: computed(() => locations.value.value),
    loadPreferences: preferences.read,
    getWorkPreferenceReminderPreference: settings.read,
    getLocationPreferenceLocationAll: locations.read,
    changeLocations,
    saveWorkPreference,
    saveReviewFrequency,
    forgetDraft,
  }
})
