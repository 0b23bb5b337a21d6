import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { loadOccurrence } from '@/reservation-actions/loadOccurrence'
import { isAnswerLost } from '@/core/server/transport'
import { isWholeSeries } from '../series/isWholeSeries'
import { resetReservationToTimezone } from './resetReservationToTimezone'

/** Reloads the reservation, occurrence or series that a form was opened with. */
export async function readStored(opened: ReservationOccurrence) {
  const stored = await read(opened)
  // Without its date, the next read of one occurrence would ask for the whole series.
  stored.occurrencedate ||= opened.occurrencedate
  stored.utcoccurrencedate ??= opened.utcoccurrencedate
  return resetReservationToTimezone(stored)
}

async function read(opened: ReservationOccurrence) {
  try {
    return await loadOccurrence(opened, isWholeSeries(opened))
  } catch (error) {
    if (opened.reservationrecurrence?.recurrencetype || isAnswerLost(error)) throw error
    // A single reservation that was moved may no longer be found at its former date.
    const whole = await loadOccurrence(opened, true)
    if (isWholeSeries(whole)) throw error
    return whole
  }
}
