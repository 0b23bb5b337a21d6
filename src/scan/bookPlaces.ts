import { addDays } from '@/core/dates/calendar'
import { convertASPNETtoDate, convertDateToASPNET, toZoneWallClock } from '@/core/dates/dates'
import { getLocationsAvailability } from '@/core/endpoints/placeSearch'
import { go } from '@/core/navigation'
import { zoneOfLocation } from '@/forms/zones/timezoneInfo'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { ianaZone } from '@/profile/ianaZone'
import { useNewReservationStore } from '@/reservations/newReservationStore'
import { reservationInProgress } from '@/reservations/reservationInProgress'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { useServerClockStore } from '@/session/serverClockStore'
import { freeSlot } from './freeSlot'

/**
 * Opens the reservation form for scanned places, at their next free time. Does nothing if the user
 * has navigated away meanwhile, so as not to overwrite another booking in progress.
 */
export async function bookPlaces(locations: number[], isStillWanted: () => boolean) {
  const places = await Promise.all(locations.map(useLocationInfoStore().loadAllParents))
  const timezone = zoneOfLocation(places[0] ?? []) ?? useAuthkitStore().timezone ?? null
  const now = toZoneWallClock(useServerClockStore().utcminute, ianaZone(timezone))
  const rows = await getLocationsAvailability(
    locations,
    convertDateToASPNET(now),
    convertDateToASPNET(addDays(now, 1)),
    timezone,
  )
  const taken = rows.map(({ occurrenceprepstart, occurrencecleanupend }) => ({
    start: convertASPNETtoDate(occurrenceprepstart),
    end: convertASPNETtoDate(occurrencecleanupend),
  }))
  if (!isStillWanted()) return

  const booking = useNewReservationStore()
  // Clear anything left from an abandoned booking, such as its day and attendees.
  booking.resetBookingFormContext()
  booking.updateBookingFormContext({
    locations,
    timezone,
    timeSlot: freeSlot(booking.calculateTimeSlot(null, null, now), taken),
  })
  const reservation = reservationInProgress()
  await go({ name: 'authenticated.reservation-form' }, { data: { reservation } })
}
