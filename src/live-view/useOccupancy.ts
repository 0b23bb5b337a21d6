import { addMilliseconds } from 'date-fns'
import { computed, watch } from 'vue'
import {
  convertASPNETtoDate,
  convertDateToASPNET,
  toServerIsoString,
  toZoneWallClock,
} from '@/core/dates/dates'
import { personZone } from '@/core/dates/personZone'
import { fetchFloorPlanLadderAvailability, loadFloorPlanById } from '@/core/endpoints/floorPlans'
import { getLocationsAvailability } from '@/core/endpoints/placeSearch'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useServerClockStore } from '@/session/serverClockStore'
import { useFreshRead } from '@/ui/loading/useFreshRead'

/** How long a response stays valid without a newer one, in milliseconds. */
const MAX_AGE = 300_000
/** A reservation that starts within this many milliseconds counts as started. */
const PRESENT = 6000

/**
 * The places that are taken now: those on the shown plan or, if `shownFloor` is 0, the groups on
 * the world map. Loading starts once it is defined.
 */
export function useOccupancy(shownFloor: () => number | undefined) {
  const places = useLocationInfoStore()
  const clock = useServerClockStore()

  async function readOccupancy() {
    const floorplanId = shownFloor()
    const from = clock.utcnow
    const to = addMilliseconds(from, PRESENT + MAX_AGE)
    const isGroup = new Set(places.groups.map(({ id }) => id))
    const ids = floorplanId
      ? await placesOf(floorplanId)
      : places.groups.flatMap(({ id, floorplanid }) => (floorplanid ? id : []))
    const [holds, full] = await Promise.all([
      readHolds(ids.filter((id) => !isGroup.has(id))),
      readFullGroups(ids.filter((id) => isGroup.has(id))),
    ])
    return { floorplanId, holds, full }

    async function readHolds(ids: number[]) {
      if (!ids.length) return []
      const [start, end] = [from, to].map((date) => convertDateToASPNET(date, true))
      const rows = await getLocationsAvailability(ids, start ?? '', end ?? '', 'UTC')
      return rows.map(({ locationid, occurrenceprepstart, occurrencecleanupend }) => ({
        locationid,
        start: convertASPNETtoDate(occurrenceprepstart, true),
        end: convertASPNETtoDate(occurrencecleanupend, true),
      }))
    }

    async function readFullGroups(ids: number[]) {
      if (!ids.length) return []
      const [start, end] = [from, to].map((date) =>
        toServerIsoString(toZoneWallClock(date, personZone())),
      )
      const free = await fetchFloorPlanLadderAvailability({
        from: start ?? '',
        to: end ?? '',
        checkfloorplanids: ids,
      })
      return ids.filter((id) => !free.includes(id))
    }
  }

  const { answer, readAt, hasFailed, isReading, reload } = useFreshRead(readOccupancy)
  watch(shownFloor, (floor) => floor !== undefined && reload())

  /** Undefined until loaded, and again once the response is too old to show anything as free. */
  const taken = computed((): { locationid: number }[] | undefined => {
    const now = clock.utcnow
    const known = answer.value
    if (!known || known.floorplanId !== shownFloor()) return undefined
    if (Date.now() - (readAt.value ?? 0) > MAX_AGE) return undefined
    const soon = addMilliseconds(now, PRESENT)
    const held = known.holds.filter(({ start, end }) => start < soon && end > now)
    return [...held, ...known.full.map((locationid) => ({ locationid }))]
  })

  return { taken, readAt, hasFailed, isReading, reload }
}

async function placesOf(floorplanId: number) {
  const floor = await loadFloorPlanById(floorplanId)
  return 'items' in floor ? floor.items.map(({ locationid }) => Number(locationid)) : []
}
