import { computed, watch } from 'vue'
import { toServerIsoString } from '@/core/dates/dates'
import { fetchFloorPlanLadderAvailability } from '@/core/endpoints/floorPlans'
import { onClockOf } from '@/free-busy/meetingTime'
import { useFreshRead } from '@/ui/loading/useFreshRead'
import type { Booking } from '../useBooking'

interface Shown {
  floorplanId: number
  places: readonly number[]
  /** Floors and zones, both on the plan and beside it. */
  groups: readonly number[]
}

/** What is free on a plan, and which floors have room, at the time that is searched for. */
export function useFreePlaces(booking: Booking, shown: () => Shown | undefined) {
  /** Identifies the floor and time, so that responses for others are ignored. */
  const key = computed(() => {
    const { utcstartdate, utcenddate, timezone } = booking.reservation
    return [shown()?.floorplanId, Number(utcstartdate), Number(utcenddate), timezone].join()
  })

  async function readOccupancy() {
    const asked = { key: key.value, places: [], groups: [], ...shown() }
    const [holds, rooms] = await Promise.all([
      booking.readHolds([...asked.places]),
      readFreeGroups(asked.groups),
    ])
    return { ...asked, places: new Set<number>(asked.places), holds, free: new Set(rooms) }
  }

  function readFreeGroups(groups: readonly number[]) {
    if (!groups.length) return []
    const { id, startdate: startDate, enddate: endDate, timezone } = booking.reservation
    const wanted = onClockOf({ startDate, endDate, timezone })
    return fetchFloorPlanLadderAvailability({
      from: toServerIsoString(wanted.startDate),
      to: toServerIsoString(wanted.endDate),
      checkfloorplanids: [...groups],
      reservationid: id || undefined,
      jsonfilter: JSON.stringify(booking.chosenFilters),
    })
  }

  const { answer, hasFailed, reload } = useFreshRead(readOccupancy)
  const known = computed(() => (answer.value?.key === key.value ? answer.value : undefined))
  watch(
    [key, () => shown()?.places.join(), () => shown()?.groups.join(), () => booking.results],
    () => {
      if (shown()) void reload()
    },
    { immediate: true },
  )

  return {
    /** The taken places; undefined until they have loaded for this floor and time. */
    taken: computed(() => {
      if (!known.value) return undefined
      const { holds, free, groups, places } = known.value
      const full = groups.filter((id) => !free.has(id))
      // Places added to the plan since the request, such as a colleague's, count as taken.
      const unasked = shown()?.places.filter((id) => !places.has(id)) ?? []
      // Places that are unavailable in the list are also taken on the plan.
      const others = [...full, ...unasked].map((locationid) => ({ locationid }))
      return [...holds, ...booking.unavailable, ...others]
    }),
    isFull: (group: number) =>
      !!known.value?.groups.includes(group) && !known.value.free.has(group),
    hasFailed: computed(() => hasFailed.value && !known.value),
    reload,
  }
}
