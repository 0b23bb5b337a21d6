import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { locationAddress } from '@/places/locationAddress'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useAgendaStore } from '@/reservations/day/agendaStore'

/**
 * The name of a reservation's first place, once it has been read, and its address as soon as all of
 * it is known: it would grow line by line.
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
