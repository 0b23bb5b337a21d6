/*
 * Turns the booking form's context into a tracked reservation, filling in missing times and
 * deriving the UTC times from the wall-clock ones.
 */
import { zonedWallClockToUtc } from '@/core/dates/dates'
import { toTrackedReservation } from '@/core/records/reservations/reservation'
import { ianaZone } from '@/profile/ianaZone'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useNewReservationStore } from './newReservationStore'

/** A new reservation with all that is known of the booking in progress. */
export function reservationInProgress() {
  const { clock, reservationDataFromContext } = useNewReservationStore()
  const data = reservationDataFromContext()
  // Without a start the booking begins at the store's clock; without an end it has no length and
  // ends where it starts.
  const startdate = data.startdate ?? clock
  const enddate = data.enddate ?? startdate
  const zone = ianaZone(data.timezone)
  return toTrackedReservation(
    {
      ...data,
      startdate,
      enddate,
      utcstartdate: zonedWallClockToUtc(startdate, zone),
      utcenddate: zonedWallClockToUtc(enddate, zone),
    },
    useSettingsStore().fields,
  )
}
