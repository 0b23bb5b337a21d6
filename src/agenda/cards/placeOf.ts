import type { ReservationOccurrence } from '@/core/records/reservation'
import { locationAddress } from '@/places/locationAddress'
import { useLocationInfoStore } from '@/places/locationInfoStore'

/** The name and address of a reservation's first place, once it has been read. */
export function placeOf({ locations }: ReservationOccurrence): string {
  const { getCachedLocation } = useLocationInfoStore()
  const place = locations.map(getCachedLocation).find(Boolean)
  if (!place) return ''
  const above = (place.pids ?? []).flatMap((id) => getCachedLocation(id) ?? [])
  const address = locationAddress(place.coords?.address, place.pids, above)
  return [place.name, address].filter(Boolean).join(', ')
}
