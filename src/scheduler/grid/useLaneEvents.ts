import { computed, reactive, toRaw, type ComputedRef } from 'vue'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { blocksOf, placesOf, type BlockGround, type ReservationBlock } from './reservationBlocks'

/** The blocks of each lane, computed lazily. A change to one reservation recomputes only its lanes. */
export function useLaneEvents(
  reservations: () => readonly ReservationOccurrence[],
  ground: () => BlockGround,
) {
  // Iterate over raw records, since tracking thousands of them is slow. The only dependencies are the
  // list (through `some`) and each `locations.length`, which every merge writes.
  const byPlace = computed(() => {
    const { linked } = ground()
    const places = new Map<number, ReservationOccurrence[]>()
    const list = reservations()
    list.some(() => true)
    for (const entry of toRaw(list)) {
      const reservation = toRaw(entry)
      const booked = reactive(reservation.locations)
      const isSimple = booked.length === 1 && !linked.size
      const there = isSimple ? reservation.locations : placesOf(reservation, linked).keys()
      for (const place of there) {
        const id = Number(place)
        const others = places.get(id)
        if (others) others.push(reservation)
        else places.set(id, [reservation])
      }
    }
    return places
  })

  const blocks = new WeakMap<ReservationOccurrence, ComputedRef<ReservationBlock[]>>()
  function blocksFor(raw: ReservationOccurrence) {
    const known = blocks.get(raw) ?? computed(() => blocksOf(reactive(raw), ground()))
    blocks.set(raw, known)
    return known.value
  }

  const lanes = new Map<number, ComputedRef<ReservationBlock[]>>()
  /** Returns the same array until the lane's blocks change. */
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
