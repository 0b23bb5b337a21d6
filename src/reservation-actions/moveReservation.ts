import { RECURRENCE_TYPES } from '@/core/codes'
import { saveReservation } from '@/core/endpoints/reservationChanges'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { buildSave6RequestWithTimezone } from '@/core/records/reservations/saveRequest'
import { followReservation } from '@/orders/serviceOrder'
import { getMaxCleanupTime, getMaxPreparationTime } from '@/reservations/preparationTimes'
import { loadOccurrence } from './loadOccurrence'
import { rescheduled, type Reschedule } from './rescheduled'

/** Gives one occurrence other times or another place, and keeps what colleagues have changed meanwhile. */
export async function moveReservation(listed: ReservationOccurrence, change: Reschedule) {
  const current = await loadOccurrence(listed)
  const moved = rescheduled(current, change)
  // Maybe only the answer to the try before was lost.
  if (isSame(current, moved)) return
  const isStretched = !change.places && !(change.start && change.end)
  if (!isStretched) {
    const [preparation, cleanup] = await Promise.all([
      getMaxPreparationTime(moved),
      getMaxCleanupTime(moved),
    ])
    moved.custompreparationtime = preparation
    moved.customcleanuptime = cleanup
  }
  const recurrence = moved.reservationrecurrence
  if (recurrence?.recurrencetype) recurrence.recurrencetype = RECURRENCE_TYPES.OCCURRENCE
  moved.orders = followReservation(moved.orders, moved)
  const saving = saveReservation(buildSave6RequestWithTimezone(moved))
  const failure = await saving.then(
    (answer) => (answer?.id ? undefined : new Error('The server doesn’t say whether it has saved')),
    (error: unknown) => error,
  )
  if (failure === undefined) return
  const now = await loadOccurrence(listed).catch(() => undefined)
  if (!now || !isSame(now, moved)) throw failure
}

function isSame(a: ReservationOccurrence, b: ReservationOccurrence) {
  return (
    a.utcstartdate?.getTime() === b.utcstartdate?.getTime() &&
    a.utcenddate?.getTime() === b.utcenddate?.getTime() &&
    a.locations.map(Number).toSorted().join() === b.locations.toSorted().join()
  )
}
