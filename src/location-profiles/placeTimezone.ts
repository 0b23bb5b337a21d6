import type { LocationRecord } from '@/core/records/places/location'
import { zoneOfLocation } from '@/forms/zones/timezoneInfo'
import { useLocationInfoStore } from '@/places/locationInfoStore'

/** The server's code of a place's own zone, or of the nearest group around it that has one. */
export function placeTimezone(location: LocationRecord) {
  const { getCachedLocation } = useLocationInfoStore()
  const around = (location.pids ?? []).flatMap((id) => getCachedLocation(id) ?? [])
  return zoneOfLocation([location, ...around])
}
