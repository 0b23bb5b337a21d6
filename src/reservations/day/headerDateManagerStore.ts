import { defineStore } from 'pinia'
import { computed, shallowRef, watch } from 'vue'
import { onCacheReset } from '@/core/caches/cacheResets'
import { dayDifference, getFirstDayOfWeek, isSameDate, startOfDay } from '@/core/dates/calendar'
import type { WallClock } from '@/core/dates/clocks'
import { useUserProfileStore } from '@/profile/userProfileStore'
import { useServerClockStore } from '@/session/serverClockStore'

/** The one day that the pages show and that new bookings start out with. */
export const useHeaderDateManagerStore = defineStore('header-date-manager', () => {
  const clock = useServerClockStore()
  const selectedDate = shallowRef<WallClock>(clock.today_r_24h)

  // If today is selected, move on to the new day at midnight.
  watch(
    () => clock.today_r_24h,
    (today, former) => {
      if (isSameDate(selectedDate.value, former)) setDate(today)
    },
    { flush: 'sync' },
  )

  function setDate(date: WallClock) {
    selectedDate.value = startOfDay(date)
  }

  function resetCache() {
    setDate(clock.today_r_24h)
  }
  onCacheReset('header-date-manager', resetCache)

  /** The selected day's index in its week, 0 to 6. */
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
