import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import { onCacheReset } from '@/core/caches/cacheResets'
import { dayDifference, getFirstDayOfWeek, startOfDay } from '@/core/dates/calendar'
import type { WallClock } from '@/core/dates/clocks'
import { useUserProfileStore } from '@/profile/userProfileStore'

/** The one day that the pages show and that new bookings start out with. */
export const useHeaderDateManagerStore = defineStore('header-date-manager', () => {
  const selectedDate = shallowRef<WallClock>(startOfDay(new Date()))

  function setDate(date: WallClock) {
    selectedDate.value = startOfDay(date)
  }

  function resetCache() {
    setDate(new Date())
  }
  onCacheReset('header-date-manager', resetCache)

  /** Where the day stands in its week, 0 to 6. */
  const selectedPageNumber = computed(() => {
    const day = selectedDate.value
    return dayDifference(getFirstDayOfWeek(day, useUserProfileStore().weekStartDayIndex), day)
  })

  return {
    /** Midnight. */
    selectedDate: computed(() => selectedDate.value),
    selectedPageNumber,
    setDate,
    resetCache,
  }
})
