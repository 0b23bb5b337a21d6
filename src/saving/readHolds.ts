import { convertASPNETtoDate, convertDateToASPNET } from '@/core/dates/dates'
import { plusMinutes } from '@/core/dates/wallMinutes'
import { getLocationsAvailability } from '@/core/endpoints/placeSearch'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { isEqual } from '@/core/text/isEqual'
import { getMaxCleanupTime, getMaxPreparationTime } from '@/reservations/preparationTimes'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'

/**
 * The other reservations at these places in that time, with what it needs before and after: also for
 * the places, which needn't be those of the reservation.
 */
export async function readHolds(reservation: ReservationOccurrence, places: readonly number[]) {
  if (!places.length) return []
  const { id, startdate, enddate, timezone } = reservation
  const spans = new Map(
    await Promise.all(
      places.map(async (place) => {
        const [before, after] = await minutesAround(reservation, place)
        const span = { from: plusMinutes(startdate, -before), to: plusMinutes(enddate, after) }
        return [place, span] as const
      }),
    ),
  )
  const all = [...spans.values()]
  const holds = await getLocationsAvailability(
    [...places],
    convertDateToASPNET(new Date(Math.min(...all.map(({ from }) => from.getTime())))),
    convertDateToASPNET(new Date(Math.max(...all.map(({ to }) => to.getTime())))),
    timezone ?? useAuthkitStore().timezone,
  )
  return holds.filter(({ reservationid, locationid, ...hold }) => {
    if (isEqual(reservationid, id)) return false
    const span = spans.get(Number(locationid))
    const { occurrenceprepstart: start, occurrencecleanupend: end } = hold
    // Asked for was the longest of them.
    return (
      !span ||
      !start ||
      !end ||
      (convertASPNETtoDate(start) < span.to && convertASPNETtoDate(end) > span.from)
    )
  })
}

function minutesAround(reservation: ReservationOccurrence, place: number) {
  const { locations, services, custompreparationtime, customcleanuptime } = reservation
  const there = {
    locations: [...new Set([...locations, place])],
    services,
    custompreparationtime,
    customcleanuptime,
  }
  return Promise.all([getMaxPreparationTime(there), getMaxCleanupTime(there)])
}
