/*
 * Gives the rest of the program one place to read and change the signed-in person's preferences.
 * The values live in an object from `createPreferences`, which is replaced as a whole when another
 * person signs in, so that nothing carries over. Named helpers on top of it choose the key, fill
 * in defaults and skip saves that would change nothing.
 */
import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import {
  DEFAULT_WEEK_START_DAY_INDEX,
  PROFILE_KEYS,
  USER_PREFERENCES,
  VIEW_TYPE,
  type ViewType,
} from './userPreferences'
import { onOtherPerson } from '@/session/onOtherPerson'
import { useGuiStore } from '@/ui/guiStore'
import { useBookingFormsStore } from '@/organisation/bookingFormsStore'
import { createPreferences } from './preferences'
import type { StoredFilter } from './storedFilter'

const KEYS = USER_PREFERENCES

/** The signed-in person's preferences, the same on all their devices. */
export const useUserProfileStore = defineStore('user-profile', () => {
  const current = shallowRef(createPreferences())
  onOtherPerson(() => (current.value = createPreferences()))
  // Read this through the store each time: a reference kept from earlier still points to the
  // former person's preferences.
  const profile = computed(() => current.value)

  /** The search filter of a booking form; form 0 is a search without a form. */
  function profileCfk(formId: number | string): StoredFilter {
    const id = Number.parseInt(String(formId), 10)
    // Written this way round to catch NaN too: both 'abc' and -1 give an empty filter.
    if (!(id >= 0)) return {}
    const filter = profile.value.getValue<StoredFilter>(filterKey(id)) ?? {}
    delete filter.full
    delete filter.empty
    const form = useBookingFormsStore().forms?.find((form) => form.id === id)
    // Copied, so that changing the filter leaves the form's own list alone.
    filter.resourcetypefilter ??= [...(form?.resourcetypes ?? [])]
    filter.locationfilter ??= []
    return filter
  }

  async function updateMapPreference(viewType: ViewType) {
    const { mobileShowMapViewWhereFloorplan, wideShowMapViewWhereFloorplan } = KEYS
    const isMobile = useGuiStore().isMobile
    await change(
      isMobile ? mobileShowMapViewWhereFloorplan : wideShowMapViewWhereFloorplan,
      viewType === VIEW_TYPE.MAP_VIEW,
    )
  }

  async function updateWeekViewExpandSuggestions(isExpanded: boolean) {
    const { mobileWeekViewExpandSuggestions, wideWeekViewExpandSuggestions } = KEYS
    const isMobile = useGuiStore().isMobile
    await change(
      isMobile ? mobileWeekViewExpandSuggestions : wideWeekViewExpandSuggestions,
      isExpanded,
    )
  }

  async function change(key: string, value: boolean) {
    // An unset preference is undefined, so even a first false is saved.
    if (profile.value.getValue(key) !== value) await profile.value.setKey(key, value)
  }

  return {
    profile,
    KEYS,
    /** 0 Sunday to 6 Saturday. */
    weekStartDayIndex: computed(() =>
      Number(profile.value.getValue(KEYS.firstDayOfWeek) ?? DEFAULT_WEEK_START_DAY_INDEX),
    ),
    forceTimezoneSelector: computed(() =>
      Boolean(profile.value.getValue(KEYS.mobileForceTimezoneSelector)),
    ),
    profileCfk,
    updateMapPreference,
    updateWeekViewExpandSuggestions,
  }
})

/** The key under which a form's search filter is kept. */
export function filterKey(formId: number) {
  // Form 0 gives 'cfk', form 3 gives 'cfk3'.
  return `${PROFILE_KEYS.CACHE_FILTER_KEY}${formId || ''}`
}
