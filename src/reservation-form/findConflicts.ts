import { convertDateToASPNET } from '@/core/dates/dates'
import { getLocationsAvailability } from '@/core/endpoints/placeSearch'
import type { ReservationOccurrence } from '@/core/records/reservation'
import { getMaxCleanupTime, getMaxPreparationTime } from '@/reservations/preparationTimes'
import { useAuthkitStore } from '@/session/authkitStore'
import type { LocationConflict } from './formMachine'
import { plusMinutes } from './movedTimes'

/** Who else has the places of a single reservation, with what it needs before and after. */
export async function findConflicts(
  reservation: ReservationOccurrence,
): Promise<LocationConflict[]> {
  const { startdate, enddate, locations, timezone, id } = reservation
  if (!locations.length) return []
  const [preparation, cleanup] = await Promise.all([
    getMaxPreparationTime(reservation),
    getMaxCleanupTime(reservation),
  ])
  const rows = await getLocationsAvailability(
    [...locations],
    convertDateToASPNET(plusMinutes(startdate, -preparation)),
    convertDateToASPNET(plusMinutes(enddate, cleanup)),
    timezone ?? useAuthkitStore().timezone,
  )
  return rows
    .filter(({ reservationid }) => reservationid !== id)
    .map(({ locationid, reservationid }) => ({
      locationID: locationid,
      occurrenceDate: startdate,
      reservationID: reservationid,
    }))
}
