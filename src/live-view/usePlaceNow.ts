/*
 * Asks for a place's holds from now to the end of the day, at once and again whenever the place or
 * the server's minute changes. The result is computed by comparing the last answer with the clock.
 */
import { computed, shallowRef, watch } from 'vue'
import { addDays, startOfDay } from '@/core/dates/calendar'
import { convertASPNETtoDate, convertDateToASPNET } from '@/core/dates/dates'
import { getLocationsAvailability } from '@/core/endpoints/placeSearch'
import { useServerClockStore } from '@/session/serverClockStore'

/** Whether a place is free now, and until when today. Undefined while that is unknown. */
export function usePlaceNow(locationId: () => number) {
  const clock = useServerClockStore()
  const known = shallowRef<{ id: number; holds: { start: Date; end: Date }[] }>()

  watch(
    [locationId, () => clock.utcminute],
    async ([id, now]) => {
      const [from, to] = [now, addDays(startOfDay(now), 1)]
      try {
        const rows = await getLocationsAvailability(
          [id],
          convertDateToASPNET(from, true),
          convertDateToASPNET(to, true),
          'UTC',
        )
        // The place may have changed during the request; a late answer for the old one must not
        // replace what is known of the new one.
        if (id !== locationId()) return
        const holds = rows.map(({ occurrenceprepstart, occurrencecleanupend }) => ({
          start: convertASPNETtoDate(occurrenceprepstart, true),
          end: convertASPNETtoDate(occurrencecleanupend, true),
        }))
        known.value = { id, holds }
      } catch (error) {
        console.error(error)
        // What was free a while ago may be taken by now.
        known.value = undefined
      }
    },
    { immediate: true },
  )

  return computed(() => {
    if (known.value?.id !== locationId()) return undefined
    const now = clock.utcnow
    const ahead = known.value.holds.filter(({ end }) => end > now)
    const starts = ahead.map(({ start }) => start.getTime())
    const next = starts.length ? new Date(Math.min(...starts)) : undefined
    // With holds 9–10 and 14–15, at 11:00 only the second is ahead, so the place is free until
    // 14:00. At 9:30 the earliest start is 9:00: taken, and `freeUntil` is that past start.
    return { isFree: !next || next > now, freeUntil: next }
  })
}
