import type { ReservationOccurrence } from '@/core/records/reservation'
import { useUserStore } from '@/people/userStore'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { selectAttendeeById } from './attendeeRoles'

/** Its subject, else the place that the person has there, as far as it has been read, else its number. */
export function reservationName({ subject, attendees, locations, id }: ReservationOccurrence) {
  const { locationid } = selectAttendeeById(attendees, useUserStore().targetUserId)
  const [place] = locationid ? [locationid] : locations
  if (subject || !place) return subject || id
  return useLocationInfoStore().getCachedLocation(place)?.name ?? '…'
}
