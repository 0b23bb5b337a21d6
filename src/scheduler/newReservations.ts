import type { Instant } from '@/core/dates/clocks'
import { toZoneWallClock } from '@/core/dates/dates'
import { WORKING_TIME_SETTING_KEYS } from '@/core/formCodes'
import type { FastLocation } from '@/core/places/fastLocation'
import { copyReservation } from '@/core/records/reservations/copyReservation'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { useSettingsStore } from '@/organisation/settingsStore'
import { ianaZone } from '@/profile/ianaZone'
import { useNewReservationStore } from '@/reservations/newReservationStore'
import { pasteReservation } from '@/reservations/pasteReservation'
import { reservationInProgress } from '@/reservations/reservationInProgress'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import type { FreeTime } from './sidePanelMachine'

/** The server's code of the place's time zone, or else of the user's. */
export function bookingZone(place?: FastLocation): string {
  const { tz_map, timezoneObject } = useSettingsStore()
  const own = place?.settings.find(({ id }) => id === WORKING_TIME_SETTING_KEYS.TIMEZONE)?.value
  if (own && tz_map[own]) return own
  return useAuthkitStore().timezone ?? timezoneObject.code
}

/** A new, unsaved reservation for the selected time and place. */
export function bookFreeTime(
  { place, start, end }: FreeTime,
  row: FastLocation | undefined,
  bookingFormId: number,
) {
  const timezone = bookingZone(row)
  const booking = useNewReservationStore()
  booking.resetBookingFormContext()
  booking.updateBookingFormContext({
    bookingFormId,
    timezone,
    locations: [place],
    timeSlot: wallClocks({ start, end }, timezone),
  })
  // When daylight saving ends, the wall clock is ambiguous, so set the instants too.
  return Object.assign(reservationInProgress(), { utcstartdate: start, utcenddate: end })
}

/** An unsaved copy of the reservation at the selected time and place. */
export async function pasteInto({ place, start, end }: FreeTime, copied: ReservationOccurrence) {
  const times = wallClocks({ start, end }, copied.timezone)
  const moved = Object.assign(copyReservation(copied), {
    locations: [place],
    startdate: times.startTime,
    enddate: times.endTime,
    utcstartdate: start,
    utcenddate: end,
  })
  return pasteReservation(moved, true)
}

export function wallClocks({ start, end }: { start: Instant; end: Instant }, zone?: string | null) {
  return {
    startTime: toZoneWallClock(start, ianaZone(zone)),
    endTime: toZoneWallClock(end, ianaZone(zone)),
  }
}
