import { convertDateToASPNET } from '@/core/dates/dates'
import { plusMinutes } from '@/core/dates/wallMinutes'
import { getLocationsAvailability } from '@/core/endpoints/placeSearch'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { isEqual } from '@/core/text/isEqual'
import { getMaxCleanupTime, getMaxPreparationTime } from '@/reservations/preparationTimes'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'

/** The other reservations at these places in that time, with what it needs before and after. */
export async function readHolds(reservation: ReservationOccurrence, places: readonly number[]) {
  if (!places.length) return []
  const { id, startdate, enddate, timezone } = reservation
  const [before, after] = await Promise.all([
    getMaxPreparationTime(reservation),
    getMaxCleanupTime(reservation),
  ])
  const holds = await getLocationsAvailability(
    [...places],
    convertDateToASPNET(plusMinutes(startdate, -before)),
    convertDateToASPNET(plusMinutes(enddate, after)),
    timezone ?? useAuthkitStore().timezone,
  )
  return holds.filter(({ reservationid }) => !isEqual(reservationid, id))
}
