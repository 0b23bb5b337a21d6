import { defineStore } from 'pinia'
import type { SaveRequest } from '@/core/endpoints/reservationChanges'
import { isSame } from '@/core/records/recordCopy'
import { isLoginRequired, isOutcomeUnknown } from '@/core/server/transport'
import { keepDraft, takeDraft } from '@/session/keptDraft'
import { onOtherPerson, signedInPerson } from '@/session/onOtherPerson'
import { findSavedReservation } from './findSavedReservation'

/** Milliseconds to keep checking a save; by then the user has seen the outcome on the agenda. */
const REMEMBERED = 15 * 60_000

/**
 * New reservations whose save got no answer. A look-up that finds nothing proves nothing, since the
 * server may still be saving: so they are looked for again before any other is booked. They outlast a
 * reload and an ended login.
 */
export const useUnansweredBookingsStore = defineStore('unanswered-bookings', () => {
  const sentAt = new Map<SaveRequest, number>(JSON.parse(takeDraft('bookings') ?? '[]'))
  /** Saves that still wait for their answer. After a reload they count as unanswered. */
  const underWay = new Map<SaveRequest, number>()
  onOtherPerson(() => sentAt.clear())
  keep()

  function keep() {
    const person = signedInPerson()
    if (person) keepDraft(person, JSON.stringify([...sentAt, ...underWay]), 'bookings')
  }

  /** Awaits a save, and remembers its request if the outcome is unknown. */
  async function follow<Saved>(request: SaveRequest, saving: Promise<Saved>) {
    underWay.set(request, Date.now())
    keep()
    try {
      return await saving
    } catch (error) {
      // The end of a login also cancels a save that the server has already got.
      if (isOutcomeUnknown(error) || isLoginRequired(error)) sentAt.set(request, Date.now())
      throw error
    } finally {
      underWay.delete(request)
      keep()
    }
  }

  /** Call once the user knows it is booked. Forgets all requests for the same places and time. */
  function forget(request: SaveRequest) {
    for (const known of sentAt.keys())
      if (isSame(slotOf(known), slotOf(request))) sentAt.delete(known)
    keep()
  }

  /** Returns and forgets the first request found to be booked. Rejects if a look-up fails. */
  async function takeBooked(except?: SaveRequest) {
    for (const [request, time] of sentAt) {
      if (isSame(request, except) || Date.now() - time > REMEMBERED) continue
      const saved = await findSavedReservation(request)
      if (!saved || !sentAt.has(request)) continue
      forget(request)
      return { request, saved }
    }
    return undefined
  }

  return { follow, forget, takeBooked }
})

function slotOf({ locations, startDate, endDate }: SaveRequest) {
  return { locations, startDate, endDate }
}
