import { computed, watch } from 'vue'
import type { WallClock } from '@/core/dates/clocks'
import { usePresenceStore } from './presenceStore'

/** A person's work status on a day or over a date range; undefined until loaded. */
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
      // A failure is only logged: the person is shown without a status.
      if (userid) presence.read(userid, first, last).catch(console.error)
    },
    { immediate: true },
  )

  return computed(() => {
    const { userid, first, last } = question()
    return userid ? presence.summaryOf(userid, first, last) : undefined
  })
}
