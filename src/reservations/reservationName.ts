import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { useUserStore } from '@/people/userStore'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useAgendaStore } from './day/agendaStore'
import { selectAttendeeById } from './attendees/attendeeRoles'

/** Its subject, else the place that the person has there, as soon as it is known, else its number. */
export function reservationName({ subject, attendees, locations, id }: ReservationOccurrence) {
  const { locationid } = selectAttendeeById(attendees, useUserStore().targetUserId)
  const [place] = locationid ? [locationid] : locations
  if (subject || !place) return subject || id
  const name = useLocationInfoStore().getCachedLocation(place)?.name
  // Nobody gets to know a place that can't be read.
  return name ?? (useAgendaStore().placesRead.has(place) ? id : '…')
}
