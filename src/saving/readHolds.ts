import { convertASPNETtoDate, convertDateToASPNET } from '@/core/dates/dates'
import { plusMinutes } from '@/core/dates/wallMinutes'
import { getLocationsAvailability } from '@/core/endpoints/placeSearch'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { isEqualAsText } from '@/core/text/isEqualAsText'
import { getMaxCleanupTime, getMaxPreparationTime } from '@/reservations/preparationTimes'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'

/** Minutes requested before and after the reservation until the places' needs are known. */
const USUAL = 60

/**
 * The other reservations that overlap this one at `places`, counting the preparation and clean-up
 * time that it would need at each. `places` needn't be the reservation's own.
 */
export async function readHolds(reservation: ReservationOccurrence, places: readonly number[]) {
  if (!places.length) return []
  const { id, startdate, enddate, timezone } = reservation
  const ask = (before: number, after: number) =>
    getLocationsAvailability(
      [...places],
      convertDateToASPNET(plusMinutes(startdate, -before)),
      convertDateToASPNET(plusMinutes(enddate, after)),
      timezone ?? useAuthkitStore().timezone,
    )
  // In parallel, since the user is waiting to see which places are free.
  const [usual, needs] = await Promise.all([
    ask(USUAL, USUAL),
    Promise.all(places.map((place) => minutesAround(reservation, place))),
  ])
  const before = Math.max(...needs.map((need) => need.before))
  const after = Math.max(...needs.map((need) => need.after))
  const holds = Math.max(before, after) > USUAL ? await ask(before, after) : usual

  return holds.filter(({ reservationid, locationid, ...hold }) => {
    if (isEqualAsText(reservationid, id)) return false
    const need = needs[places.indexOf(Number(locationid))]
    const { occurrenceprepstart: start, occurrencecleanupend: end } = hold
    if (!need || !start || !end) return true
    return (
      convertASPNETtoDate(start) < plusMinutes(enddate, need.after) &&
      convertASPNETtoDate(end) > plusMinutes(startdate, -need.before)
    )
  })
}

async function minutesAround(reservation: ReservationOccurrence, place: number) {
  const { locations, services, custompreparationtime, customcleanuptime } = reservation
  const own = { locations, services, custompreparationtime, customcleanuptime }
  const there = { ...own, locations: [...new Set([...locations, place])] }
  try {
    const [before, after] = await Promise.all([
      getMaxPreparationTime(there),
      getMaxCleanupTime(there),
    ])
    return { before, after }
  } catch (error) {
    // One place that can't be read must not hide the others.
    if (locations.includes(place)) throw error
    return { before: custompreparationtime, after: customcleanuptime }
  }
}
