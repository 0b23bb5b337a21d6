import {
  saveReservation,
  type SavedReservation,
  type SaveRequest,
} from '@/core/endpoints/reservationChanges'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { buildSave6RequestWithTimezone } from '@/core/records/reservations/saveRequest'
import { isAnswerLost, NoAnswerError, UnknownOutcomeError } from '@/core/server/transport'
import { isSame } from '@/core/records/recordCopy'
import { findSavedChange, findSavedReservation } from './findSavedReservation'
import { refuseMasked } from './refuseMasked'

/** What a save without an answer has left behind. */
export interface LostReservation {
  saved: SavedReservation
  /** Nothing was changed about it since. */
  isAsSent: boolean
}

/**
 * Saves a reservation. When an answer gets lost, it first looks whether the reservation is there, so
 * that nobody books twice, nor is told of a failure that was none.
 */
export function reservationSaver() {
  /** A new reservation of which nobody knows whether it is booked. */
  let unanswered: SaveRequest | undefined

  /**
   * Gives the reservation its id when it turns out to be booked already. Rejects when that can't be
   * told.
   */
  async function findLost(
    reservation: ReservationOccurrence,
  ): Promise<LostReservation | undefined> {
    if (!unanswered || reservation.id) return undefined
    const saved = await findSavedReservation(unanswered)
    if (!saved) return undefined
    const isAsSent = isSame(buildSave6RequestWithTimezone(reservation), unanswered)
    unanswered = undefined
    reservation.id = saved.id
    return { saved, isAsSent }
  }

  async function save(reservation: ReservationOccurrence): Promise<SavedReservation> {
    refuseMasked(reservation)
    const lost = await findLost(reservation).catch(tellUnknown)
    if (lost?.isAsSent) return lost.saved
    const request = buildSave6RequestWithTimezone(reservation)
    try {
      const saved = await saveReservation(request)
      if (!saved?.id) throw new NoAnswerError(200)
      return saved
    } catch (error) {
      if (!isAnswerLost(error)) throw error
      if (reservation.id) {
        const changed = await findSavedChange(reservation).catch(tellUnknown)
        // Saved once more, it stays the same.
        return changed ?? tellUnknown(error)
      }
      unanswered = request
      const found = await findLost(reservation).catch(tellUnknown)
      if (found) return found.saved
      throw error
    }
  }

  /** It may have been sent, and nobody knows what became of it. */
  function expectLost(reservation: ReservationOccurrence) {
    if (!reservation.id) unanswered = buildSave6RequestWithTimezone(reservation)
  }

  return { save, findLost, expectLost }
}

function tellUnknown(error: unknown): never {
  throw new UnknownOutcomeError('Whether the reservation is saved is not known', { cause: error })
}
