import { MIN_DATE } from '@/core/codes'
import { go } from '@/core/navigation'
import type { ReservationRecord } from '@/core/records/reservations/reservation'
import { isWebAddress } from '@/core/text/isWebAddress'
import { openSuggested } from '@/reservation-form/openSuggested'
import { suggestedReservation } from '../reservations/suggestedReservation'

/** A link target, as returned by a chat's script. */
export interface NavigateTarget {
  label: string
  /** A key of `NAVIGATE_ROUTES`. */
  path?: unknown
  params?: string[]
  /** Initial values for the reservation form. */
  reservation?: ReservationRecord<string>
  /** An external URL, used when `path` is not a known page. */
  url?: string
}

const RESERVATION_FORM = 5

/** Routes by the numbers that scripts use. `isReservation` routes need a reservation id. */
const NAVIGATE_ROUTES = new Map<unknown, { name: string; isReservation?: boolean }>([
  [1, { name: 'agenda' }],
  [2, { name: 'week-view' }],
  [3, { name: 'live-view' }],
  [4, { name: 'book' }],
  [RESERVATION_FORM, { name: 'reservation-form' }],
  [6, { name: 'reservation-form.edit', isReservation: true }],
  [7, { name: 'reservation-summary', isReservation: true }],
  [8, { name: 'settings' }],
])

/** The error for an invalid target: scripts may return anything. */
const nowhere = { keyMap: 'mobile.chat.link-failed' }

export async function openTarget({ path, params = [], reservation, url = '' }: NavigateTarget) {
  if (reservation && path === RESERVATION_FORM) return openSuggested(opened(reservation))
  const page = NAVIGATE_ROUTES.get(path)
  if (page) {
    const [id, date = ''] = params
    if (page.isReservation && !id) throw nowhere
    const address = page.isReservation
      ? { reservationid: id, occurrencedate: date || MIN_DATE }
      : undefined
    return go({ name: `authenticated.${page.name}`, params: address })
  }
  if (!isWebAddress(url)) throw nowhere
  window.open(url, '_blank', 'noopener,noreferrer')
}

function opened(reservation: ReservationRecord<string>) {
  const reservationsuggestion = { ...reservation, reservationid: reservation.id }
  return suggestedReservation({ w: 0, reservationsuggestion })
}
