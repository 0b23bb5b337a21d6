import { addMinutes } from 'date-fns'
import { saveReservation } from '@/core/endpoints/reservationChanges'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { buildSave6RequestWithTimezone } from '@/core/records/reservations/saveRequest'
import { UnknownOutcomeError } from '@/core/server/transport'
import { followReservation } from '@/orders/serviceOrder'
import { getMaxCleanupTime, getMaxPreparationTime } from '@/reservations/preparationTimes'
import { refuseMasked } from '@/reservations/refuseMasked'
import { loadOccurrence } from './loadOccurrence'
import { endOf, hasSameSlot } from './occurrenceTimes'
import { rescheduled, type Reschedule } from './rescheduled'

/**
 * Reloads the occurrence and extends it; undefined if it already lasts that long.
 * Counts from the end that the person saw, so that another try doesn't add the time twice.
 */
export async function extended(seen: ReservationOccurrence, minutes: number) {
  const end = addMinutes(endOf(seen), minutes)
  const current = await readUnmasked(seen)
  return endOf(current) >= end ? undefined : rescheduled(current, { end })
}

/** Reloads the occurrence and applies the new times or places; undefined if it already has them. */
export async function moved(seen: ReservationOccurrence, change: Reschedule) {
  const current = await readUnmasked(seen)
  const next = rescheduled(current, change)
  if (hasSameSlot(current, next)) return undefined
  const isStretched = !change.places && !(change.start && change.end)
  if (isStretched) return next
  const [custompreparationtime, customcleanuptime] = await Promise.all([
    getMaxPreparationTime(next),
    getMaxCleanupTime(next),
  ])
  return Object.assign(next, { custompreparationtime, customcleanuptime })
}

export async function saveMoved(reservation: ReservationOccurrence) {
  // Update the orders only now, since a rule may have moved the reservation again.
  reservation.orders = followReservation(reservation.orders, reservation)
  const saved = await saveReservation(buildSave6RequestWithTimezone(reservation))
  if (!saved?.id) throw new UnknownOutcomeError('The answer names no reservation')
}

/** Reloads it, because a list's copy is in the device's time zone and may be out of date. */
async function readUnmasked(seen: ReservationOccurrence) {
  const current = await loadOccurrence(seen)
  refuseMasked(current)
  return current
}
