import { saveReservation, type SavedReservation } from '@/core/endpoints/reservationChanges'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { buildSave6RequestWithTimezone } from '@/core/records/reservations/saveRequest'
import { isAnswerLost } from '@/core/server/transport'
import { findSavedReservation, type WantedReservation } from './findSavedReservation'

/** What a save without an answer has left behind. */
export interface LostReservation {
  saved: SavedReservation
  /** Nothing was changed about it since. */
  isAsSent: boolean
}

/**
 * Saves a reservation. When an answer has got lost, the next try first looks whether the reservation
 * is there, so that nobody books twice.
 */
export function reservationSaver() {
  /** A new reservation of which nobody knows whether it is booked. */
  let unanswered: (WantedReservation & { request: string }) | undefined

  /** Gives the reservation its id when it turns out to be booked already. */
  async function findLost(
    reservation: ReservationOccurrence,
  ): Promise<LostReservation | undefined> {
    if (!unanswered || reservation.id) return undefined
    const saved = await findSavedReservation(unanswered)
    if (!saved) return undefined
    const isAsSent = requestOf(reservation) === unanswered.request
    unanswered = undefined
    reservation.id = saved.id
    return { saved, isAsSent }
  }

  async function save(reservation: ReservationOccurrence) {
    const lost = await findLost(reservation)
    if (lost?.isAsSent) return lost.saved
    try {
      return await saveReservation(buildSave6RequestWithTimezone(reservation))
    } catch (error) {
      if (isAnswerLost(error)) expectLost(reservation)
      throw error
    }
  }

  /** It may have been sent, and nobody knows what became of it. */
  function expectLost(reservation: ReservationOccurrence) {
    if (reservation.id) return
    const { startdate, enddate, timezone, subject, locations } = reservation
    const request = requestOf(reservation)
    unanswered = { startdate, enddate, timezone, subject, locations: [...locations], request }
  }

  return { save, findLost, expectLost }
}

function requestOf(reservation: ReservationOccurrence) {
  return JSON.stringify(buildSave6RequestWithTimezone(reservation))
}
