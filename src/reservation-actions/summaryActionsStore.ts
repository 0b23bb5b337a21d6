import { defineStore } from 'pinia'
import { shallowRef } from 'vue'
import { parseScannedUrl, SCAN_ACTIONS, type ScannedUrlAction } from '@/core/appLinks'
import { onCacheReset } from '@/core/caches/cacheResets'
import { getUserById } from '@/core/endpoints/people'
import { Attendee } from '@/core/records/people/attendee'
import { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { actionsOfLinks } from './actionsOfLinks'
import { reservationActions } from './reservationActions'

/** The reservation that a link names. */
export interface LinkedReservation {
  id: string
  occurrenceDate: Date
  attendees: readonly { userid?: number }[]
  locations: readonly number[]
  /** The occurrence that was asked for within a series. */
  requestedID?: string
  requestedOccurrenceDate?: Date
}

/** Does at once what an action link asks for: no rules, no dialogs. */
export const useSummaryActionsStore = defineStore('summary-actions', () => {
  /** The parsed link; empty if the text wasn't an app link. */
  const obj = shallowRef<Partial<ScannedUrlAction>>({})

  function convertURLToObj(url: string) {
    obj.value = parseScannedUrl(url) ?? {}
  }

  async function executeAppropriateAction(
    reservation: LinkedReservation,
    userId: number,
  ): Promise<unknown> {
    const { action = '' } = obj.value
    if (action === SCAN_ACTIONS.ENROL) return enrol(reservation, userId)
    const name = actionsOfLinks.get(action)
    const id = reservation.requestedID ?? reservation.id
    return name && reservationActions[name].perform(toOccurrence({ ...reservation, id }), {})
  }

  async function enrol(reservation: LinkedReservation, userId: number): Promise<unknown> {
    if (reservation.attendees.some(({ userid }) => userid === userId)) return undefined
    const [user] = await getUserById([userId])
    return user && reservationActions.enrol.perform(toOccurrence(reservation), {})
  }

  function resetCache() {
    obj.value = {}
  }
  onCacheReset('summary-actions', resetCache)

  return { obj, convertURLToObj, executeAppropriateAction, enrol, resetCache }
})

function toOccurrence(reservation: LinkedReservation) {
  const { id, attendees, locations, occurrenceDate, requestedID } = reservation
  return new ReservationOccurrence({
    id,
    attendees: attendees.map((attendee) => new Attendee(attendee)),
    locations: [...locations],
    occurrencedate: (requestedID && reservation.requestedOccurrenceDate) || occurrenceDate,
  })
}
