/*
 * Asks for the reservations of one place from now until midnight, and keeps the earliest start. It
 * asks again whenever the place or the minute changes.
 */
import { shallowRef, watch } from 'vue'
import { addDays, startOfDay } from '@/core/dates/calendar'
import { convertASPNETtoDate, convertDateToASPNET } from '@/core/dates/dates'
import { getLocationsAvailability } from '@/core/endpoints/placeSearch'
import { useServerClockStore } from '@/session/serverClockStore'

/** When the next reservation of a free place begins today; nothing when none does, or that is unknown. */
export function useFreeUntil(locationId: () => number | undefined) {
  const clock = useServerClockStore()
  const end = shallowRef<Date>()

  watch(
    [locationId, () => clock.utcminute],
    async ([id, now], [former]) => {
      // Another place's time must not linger, but a mere tick of the clock keeps the old one until
      // the answer arrives.
      if (id !== former) end.value = undefined
      if (!id) return
      try {
        const [from, to] = [now, addDays(startOfDay(now), 1)].map((date) =>
          convertDateToASPNET(date, true),
        )
        const holds = await getLocationsAvailability([id], from ?? '', to ?? '', 'UTC')
        // The place may have changed during the request, and a late answer would then describe the
        // wrong one.
        if (id !== locationId()) return
        const starts = holds.map(({ occurrenceprepstart }) =>
          Number(convertASPNETtoDate(occurrenceprepstart, true)),
        )
        // `Math.min` of nothing is `Infinity`, which makes an invalid date.
        end.value = starts.length ? new Date(Math.min(...starts)) : undefined
      } catch (error) {
        console.error(error)
      }
    },
    { immediate: true },
  )

  return end
}
