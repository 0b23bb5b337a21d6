import { saveReservation } from '@/core/endpoints/reservationChanges'
import type { ReservationOccurrence } from '@/core/records/reservation'
import { buildSave6RequestWithTimezone } from '@/core/records/saveRequest'
import { findSavedReservation } from './findSavedReservation'

/**
 * Saves a reservation. When an answer has got lost, the next try first looks whether the reservation
 * is there, so that nobody books twice.
 */
export function reservationSaver() {
  let isAnswerLost = false

  return async (reservation: ReservationOccurrence) => {
    if (isAnswerLost && !reservation.id) {
      const saved = await findSavedReservation(reservation)
      if (saved) return saved
    }
    try {
      return await saveReservation(buildSave6RequestWithTimezone(reservation))
    } catch (error) {
      // The server's refusals are no errors of the browser's.
      isAnswerLost = error instanceof Error
      throw error
    }
  }
}
