import { defineStore } from 'pinia'
import type { SaveRequest } from '@/core/endpoints/reservationChanges'
import { isSame } from '@/core/records/recordCopy'
import { onOtherPerson } from '@/session/onOtherPerson'
import { findSavedReservation } from './findSavedReservation'

/** After this time, in milliseconds, people have seen on their agenda what became of it. */
const REMEMBERED = 15 * 60_000

/**
 * New reservations whose save got no answer. A look-up that finds nothing proves nothing, since the
 * server may still be saving: so they are looked for again before any other is booked.
 */
export const useUnansweredBookingsStore = defineStore('unanswered-bookings', () => {
  const sentAt = new Map<SaveRequest, number>()
  onOtherPerson(() => sentAt.clear())

  function remember(request: SaveRequest) {
    forget(request)
    sentAt.set(request, Date.now())
  }

  function forget(request: SaveRequest) {
    for (const known of sentAt.keys()) if (isSame(known, request)) sentAt.delete(known)
  }

  /** The first that has been booked after all; only once. Rejects when that can't be told. */
  async function takeBooked(except?: SaveRequest) {
    for (const [request, time] of sentAt) {
      if (isSame(request, except) || Date.now() - time > REMEMBERED) continue
      const saved = await findSavedReservation(request)
      if (saved && sentAt.delete(request)) return { request, saved }
    }
    return undefined
  }

  return { remember, forget, takeBooked }
})
