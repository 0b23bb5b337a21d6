import { defineStore } from 'pinia'
import { computed, reactive, ref } from 'vue'
import { onCacheReset } from '@/core/caches/cacheResets'
import { keptValue } from '@/core/caches/keptValue'
import * as automaticBooking from '@/core/endpoints/automaticBooking'
import type { LocationPreferenceNode } from '@/core/records/automaticBooking'
import { isSame } from '@/core/records/recordCopy'
import { saveBody } from './saveBody'

export interface PreferenceChanges {
  preferences?: Partial<Awaited<ReturnType<typeof automaticBooking.loadPreferences>>>
  settings?: Partial<Awaited<ReturnType<typeof automaticBooking.loadSettings>>>
  locations?: LocationPreferenceNode[]
}

/** The user's automatic booking preferences, as a draft that the preference pages share. */
export const useWorkPreferenceStore = defineStore('work-preference', () => {
  /** Unsaved changes from before a reload or a new sign-in, applied once the data has loaded. */
  let resumed: PreferenceChanges = {}
  const preferences = keptValue(() =>
    readDraft(automaticBooking.loadPreferences, resumed.preferences),
  )
  const settings = keptValue(() => readDraft(automaticBooking.loadSettings, resumed.settings))
  const locations = keptValue(automaticBooking.loadUserLocationsHierarchy)
  const hasNewLocations = ref(false)

  function changeLocations(tree: LocationPreferenceNode[]) {
    locations.value.value = tree
    hasNewLocations.value = true
  }

  function changes(): PreferenceChanges | undefined {
    const changed = {
      preferences: preferences.value.value?.changes() ?? resumed.preferences,
      settings: settings.value.value?.changes() ?? resumed.settings,
      locations: (hasNewLocations.value && locations.value.value) || undefined,
    }
    const isAny = Object.values(changed).some((part) => part && Object.keys(part).length)
    return isAny ? changed : undefined
  }

  function resume(former: PreferenceChanges) {
    resumed = former
    if (former.locations) changeLocations(former.locations)
  }

  async function saveWorkPreference() {
    if (!preferences.value.value) throw new Error('There are no preferences yet')
    const tree = hasNewLocations.value ? locations.value.value : undefined
    const [current, review] = await Promise.all([
      preferences.value.value.onLatest(),
      // The save needs the reminder, also where the page couldn't load it.
      settings.value.value?.onLatest() ?? loadSettingsToSave(),
    ])
    await automaticBooking.savePreferences(saveBody(current, review, tree ?? undefined))
  }

  async function loadSettingsToSave() {
    return { ...(await automaticBooking.loadSettings()), ...resumed.settings }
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
    resumed = {}
    preferences.forget()
    settings.forget()
    locations.forget()
    hasNewLocations.value = false
  }
  onCacheReset('work-preference', forgetDraft)

  return {
    preferences: computed(() => preferences.value.value?.draft),
    settings: computed(() => settings.value.value?.draft),
    locations: computed(() => locations.value.value),
    loadPreferences: preferences.read,
    getWorkPreferenceReminderPreference: settings.read,
    getLocationPreferenceLocationAll: locations.read,
    changeLocations,
    changes,
    resume,
    saveWorkPreference,
    saveReviewFrequency,
    forgetDraft,
  }
})

/** Loads a record as an editable draft that tracks its changes. */
async function readDraft<Answer extends object>(
  read: () => Promise<Answer>,
  changed?: Partial<Answer>,
) {
  const former = await read()
  const draft = reactive({ ...former, ...changed }) as Answer
  /** A save whose answer was lost may have stored these, so undoing them is a change, too. */
  const sent = new Set<string>()

  function changes() {
    const entries = Object.entries(draft)
    return Object.fromEntries(
      entries.filter(
        ([name, value]) => sent.has(name) || !isSame(value, Reflect.get(former, name)),
      ),
    ) as Partial<Answer>
  }

  return {
    draft,
    changes,
    /**
     * Applies the changes to a fresh read, since another tab or device may have saved meanwhile.
     */
    async onLatest(): Promise<Answer> {
      const latest = await read()
      for (const name of Object.keys(changes())) sent.add(name)
      return { ...latest, ...changes() }
    },
  }
}
