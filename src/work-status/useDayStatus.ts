import { computed, shallowRef, watch } from 'vue'
import { atMost } from '@/core/atMost'
import { startOfDay } from '@/core/dates/calendar'
import type { WallClock } from '@/core/dates/clocks'
import { useUserstatusStore } from '@/people/userstatusStore'

/** The acting user's work status on a day, as reactive state. Loads it unless it is cached. */
export function useDayStatus(date: () => WallClock) {
  const userstatus = useUserstatusStore()
  const day = computed(() => startOfDay(date()).getTime())
  const record = computed(() => userstatus.getCache(day.value))
  /** The last day whose request has succeeded, failed or timed out. */
  const readDay = shallowRef<number>()

  watch(
    [day, record],
    async ([time, known]) => {
      if (!known) await atMost(userstatus.getUserStatus(new Date(time), new Date(time)))
      if (time === day.value) readDay.value = time
    },
    { immediate: true },
  )

  return {
    /** Null for a day without a status, also for one that can't be read. */
    record,
    isKnown: computed(() => !!record.value || readDay.value === day.value),
  }
}
