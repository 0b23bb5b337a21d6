import { loadFloorPlanById } from '@/core/endpoints/floorPlans'
import { useLocationInfoStore } from '@/places/locationInfoStore'

/** A floor plan whose places are known by then. Whichever can't be had is left out alone. */
export async function loadFloor(id: number) {
  const floor = await loadFloorPlanById(id)
  if (!('items' in floor)) throw new Error('There is no such plan')
  await Promise.allSettled(
    floor.items.map(({ locationid }) => useLocationInfoStore().loadById(locationid)),
  )
  return floor
}
