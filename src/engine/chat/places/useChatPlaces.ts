import { useRecords } from '@/core/caches/useRecords'
import { useLocationInfoStore } from '@/places/locationInfoStore'

/** Loads the records of these places. */
export function useChatPlaces(ids: () => readonly number[]) {
  const places = useLocationInfoStore()
  return {
    ...useRecords(ids, places.loadById),
    /** Null until loaded. */
    recordOf: places.getCachedLocation,
  }
}
