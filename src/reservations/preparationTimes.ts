/*
 * Works out how many minutes a reservation needs before and after it. The `getMin` functions give
 * what its places and services require; the `getMax` ones raise that to the reservation's own
 * custom time if it is longer.
 */
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useServiceInfoStore } from '@/places/serviceInfoStore'

type Prepared = Pick<
  ReservationOccurrence,
  'locations' | 'services' | 'custompreparationtime' | 'customcleanuptime'
>

/** Preparation and clean-up times, in minutes: at least what the places and services need. */

export async function getMaxPreparationTime(reservation: Prepared) {
  // A custom time can lengthen the preparation but not shorten it: 20 against a required 25 gives
  // 25.
  return Math.max(reservation.custompreparationtime, await getMinPreparationTime(reservation))
}

export function getMinPreparationTime(reservation: Prepared) {
  return requiredMinutes(reservation, 'preparationTime')
}

export async function getMaxCleanupTime(reservation: Prepared) {
  return Math.max(reservation.customcleanuptime, await getMinCleanupTime(reservation))
}

export function getMinCleanupTime(reservation: Prepared) {
  return requiredMinutes(reservation, 'cleanupTime')
}

/** The longest time that any of the reservation's places or services needs. */
async function requiredMinutes(reservation: Prepared, name: 'preparationTime' | 'cleanupTime') {
  const { loadById } = useLocationInfoStore()
  const locations = await Promise.all(reservation.locations.map(loadById))
  // The services are fetched as a whole and looked up by id, so the request is skipped when there
  // are none to look up.
  const services = reservation.services.length ? await useServiceInfoStore().getServices() : null
  const taken = [...locations, ...reservation.services.map((id) => services?.[id])]
  // The leading 0 covers a reservation without places and services, for which `Math.max()` would
  // return -Infinity. Unknown records count as 0 too.
  return Math.max(0, ...taken.map((record) => record?.[name] ?? 0))
}
