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
 * Opens the reservation form for places that somebody stands before, from when they are free. Whoever
 * has gone elsewhere by then is left alone, with whatever they may be booking there.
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
  // Of a booking that was given up nothing may stay, neither its day nor its people.
  booking.resetBookingFormContext()
  booking.updateBookingFormContext({
    locations,
    timezone,
    timeSlot: freeSlot(booking.calculateTimeSlot(null, null, now), taken),
  })
  const reservation = reservationInProgress()
  await go({ name: 'authenticated.reservation-form' }, { data: { reservation } })
}
