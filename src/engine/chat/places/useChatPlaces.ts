import { useRecords } from '@/core/caches/useRecords'
import { useLocationInfoStore } from '@/places/locationInfoStore'

/** The records of places that are shown together. */
export function useChatPlaces(ids: () => readonly number[]) {
  const places = useLocationInfoStore()
  return {
    ...useRecords(ids, places.loadById),
    /** Nothing until it is there. */
    recordOf: places.getCachedLocation,
  }
}
