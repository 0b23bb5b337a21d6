import { watch } from 'vue'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { locationAddress } from '@/places/locationAddress'
import { useAutoBookDesksStore } from '../autoBookDesksStore'
import { locationsOf, reasonFor } from './insights'

/** What the planned locations are called, and where they are. */
export function usePlannedPlaces() {
  const plan = useAutoBookDesksStore()
  const places = useLocationInfoStore()

  // The plan names them itself, so nothing waits for their records.
  watch(
    () => plan.env_data,
    (days) => {
      for (const { id } of locationsOf(days)) places.loadById(id).catch(console.error)
      if (days.length) places.getLocationsGroupsList().catch(console.error)
    },
    { immediate: true },
  )

  return {
    nameOf: (id: number) =>
      plan.affinity_data.find((entry) => entry.id === id)?.n ??
      places.getCachedLocation(id)?.name ??
      '',
    /** Empty until it is known. */
    addressOf(id: number) {
      const place = places.getCachedLocation(id)
      return place ? locationAddress(place.coords?.address, place.pids, places.groups) : ''
    },
    reasonFor: (id: number) => reasonFor(id, plan.affinity_data),
  }
}
