import { defineStore } from 'pinia'
import type { SaveRequest } from '@/core/endpoints/reservationChanges'
import { isSame } from '@/core/records/recordCopy'
import { isLoginRequired, isOutcomeUnknown } from '@/core/server/transport'
import { keepDraft, takeDraft } from '@/session/keptDraft'
import { onOtherPerson, signedInPerson } from '@/session/onOtherPerson'
import { findSavedReservation } from './findSavedReservation'

/** Milliseconds to keep checking a save; by then the user has seen the outcome on the agenda. */
const REMEMBERED = 15 * 60_000

interface Sent {
  /** In milliseconds. */
  at: number
  /** When the form that sent it was first opened, if it was a form. */
  form?: number
}

/**
 * New reservations whose save got no answer. A look-up that finds nothing proves nothing, since the
 * server may still be saving: so they are looked for again before any other is booked. They outlast a
 * reload and an ended login.
 */
export const useUnansweredBookingsStore = defineStore('unanswered-bookings', () => {
  const lost = new Map<SaveRequest, Sent>(JSON.parse(takeDraft('bookings') ?? '[]'))
  /** Saves that still wait for their answer. After a reload they count as lost. */
  const underWay = new Map<SaveRequest, Sent>()
  onOtherPerson(() => lost.clear())
  keep()

  function keep() {
    const person = signedInPerson()
    if (person) keepDraft(person, JSON.stringify([...lost, ...underWay]), 'bookings')
  }

  /** Awaits a save, and remembers its request if the outcome is unknown. */
  async function follow<Saved>(request: SaveRequest, saving: Promise<Saved>, form?: number) {
    underWay.set(request, { at: Date.now(), form })
    keep()
    try {
      return await saving
    } catch (error) {
      // The end of a login also cancels a save that the server has already got.
      if (isOutcomeUnknown(error) || isLoginRequired(error))
        lost.set(request, { at: Date.now(), form })
      throw error
    } finally {
      underWay.delete(request)
      keep()
    }
  }

  /** Call once the user knows it is booked. Forgets all requests for the same places and time. */
  function forget(request: SaveRequest) {
    for (const known of lost.keys()) if (isSame(slotOf(known), slotOf(request))) lost.delete(known)
    keep()
  }

  /** A form's requests without an answer, the newest first. */
  function sentBy(form: number) {
    return [...lost].flatMap(([request, sent]) => (sent.form === form ? request : [])).toReversed()
  }

  /** Returns and forgets the first other request found to be booked. Rejects if a look-up fails. */
  async function takeBooked(except: readonly SaveRequest[]) {
    for (const [request, { at }] of lost) {
      if (except.some((known) => isSame(known, request)) || Date.now() - at > REMEMBERED) continue
      const saved = await findSavedReservation(request)
      if (!saved || !lost.has(request)) continue
      forget(request)
      return { request, saved }
    }
    return undefined
  }

  return { follow, forget, sentBy, takeBooked }
})

function slotOf({ locations, startDate, endDate }: SaveRequest) {
  return { locations, startDate, endDate }
}
