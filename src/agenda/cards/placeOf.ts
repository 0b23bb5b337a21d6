import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { locationAddress } from '@/places/locationAddress'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useAgendaStore } from '@/reservations/day/agendaStore'

/**
 * The name of a reservation's first loaded place. The address is added only once all parent places
 * have loaded, so that the text doesn't grow piece by piece.
 */
export function placeOf({ locations }: ReservationOccurrence): string {
  const { getCachedLocation } = useLocationInfoStore()
  const place = locations.map(getCachedLocation).find(Boolean)
  if (!place) return ''
  if (!useAgendaStore().placesRead.has(place.id)) return place.name
  const above = (place.pids ?? []).flatMap((id) => getCachedLocation(id) ?? [])
  const address = locationAddress(place.coords?.address, place.pids, above)
  return [place.name, address].filter(Boolean).join(', ')
}
