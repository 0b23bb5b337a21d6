import { computed, reactive, toRaw, type ComputedRef } from 'vue'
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
  // A day has thousands of them, so they are looked through without Vue watching each field. It hears
  // of another list by its first entry, and of other places by their number, which every merge changes.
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
