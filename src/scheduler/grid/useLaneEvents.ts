import { computed, toRaw, type ComputedRef } from 'vue'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { blocksOf, placesOf, type BlockGround, type ReservationBlock } from './reservationBlocks'

/**
 * What stands on each lane. Only lanes that somebody asks for are reckoned, and a change of one
 * reservation leaves all others alone.
 */
export function useLaneEvents(
  reservations: () => readonly ReservationOccurrence[],
  ground: () => BlockGround,
) {
  const byPlace = computed(() => {
    const { linked } = ground()
    const places = new Map<number, ReservationOccurrence[]>()
    const put = (reservation: ReservationOccurrence, place: number) => {
      const there = places.get(place)
      if (there) there.push(reservation)
      else places.set(place, [reservation])
    }
    for (const reservation of reservations()) {
      // Mostly one, and a day has thousands of them.
      const [only, ...others] = reservation.locations.concat()
      if (only !== undefined && !others.length && !linked.has(Number(only)))
        put(reservation, Number(only))
      else for (const place of placesOf(reservation, linked).keys()) put(reservation, place)
    }
    return places
  })

  const blocks = new WeakMap<ReservationOccurrence, ComputedRef<ReservationBlock[]>>()
  function blocksFor(reservation: ReservationOccurrence) {
    const raw = toRaw(reservation)
    const known = blocks.get(raw) ?? computed(() => blocksOf(reservation, ground()))
    blocks.set(raw, known)
    return known.value
  }

  const lanes = new Map<number, ComputedRef<ReservationBlock[]>>()
  /** The same list until something on the lane changes. */
  return (lane: number): readonly ReservationBlock[] => {
    const known =
      lanes.get(lane) ??
      computed((former?: ReservationBlock[]) => {
        const there = byPlace.value.get(lane) ?? []
        const now = there.flatMap(blocksFor).filter((block) => block.lane === lane)
        const isSame =
          former?.length === now.length && now.every((block, index) => block === former[index])
        return isSame ? former : now
      })
    lanes.set(lane, known)
    return known.value
  }
}
