import { loadFloorPlanById } from '@/core/endpoints/floorPlans'
import { useLocationInfoStore } from '@/places/locationInfoStore'

/** Loads a floor plan and its places. A place that fails to load doesn't fail the plan. */
export async function loadFloor(id: number) {
  const floor = await loadFloorPlanById(id)
  if (!('items' in floor)) throw new Error('There is no such plan')
  await Promise.allSettled(
    floor.items.map(({ locationid }) => useLocationInfoStore().loadById(locationid)),
  )
  return floor
}
