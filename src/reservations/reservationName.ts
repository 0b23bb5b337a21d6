import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { useUserStore } from '@/people/userStore'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useAgendaStore } from './day/agendaStore'
import { selectAttendeeById } from './attendees/attendeeRoles'

/** The subject, else the name of the user's place ("…" while it loads), else the id. */
export function reservationName({ subject, attendees, locations, id }: ReservationOccurrence) {
  const { locationid } = selectAttendeeById(attendees, useUserStore().targetUserId)
  const [place] = locationid ? [locationid] : locations
  if (subject || !place) return subject || id
  const name = useLocationInfoStore().getCachedLocation(place)?.name
  // Fall back to the id if the place couldn't be loaded.
  return name ?? (useAgendaStore().placesRead.has(place) ? id : '…')
}
