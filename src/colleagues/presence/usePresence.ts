import { computed, watch } from 'vue'
import type { WallClock } from '@/core/dates/clocks'
import { usePresenceStore } from './presenceStore'

/** Where a person works on a day, or from one day to another. Nothing while that isn't known. */
export function usePresence(
  question: () => { userid?: number; first: WallClock; last?: WallClock },
) {
  const presence = usePresenceStore()

  watch(
    () => {
      const { userid, first, last = first } = question()
      return [userid, first.toDateString(), last.toDateString()].join()
    },
    () => {
      const { userid, first, last } = question()
      // People are shown without it, too.
      if (userid) presence.read(userid, first, last).catch(console.error)
    },
    { immediate: true },
  )

  return computed(() => {
    const { userid, first, last } = question()
    return userid ? presence.summaryOf(userid, first, last) : undefined
  })
}
