import { MIN_DATE } from '@/core/codes'
import { go } from '@/core/navigation'
import type { ReservationRecord } from '@/core/records/reservations/reservation'
import { isWebAddress } from '@/core/text/isWebAddress'
import { suggestedReservation } from '../reservations/suggestedReservation'

/** Where the code of a chat leads. */
export interface NavigateTarget {
  label: string
  /** A page by the number that scripts know it by. */
  path?: unknown
  params?: string[]
  /** For the reservation form: what it begins with. */
  reservation?: ReservationRecord<string>
  /** Of another site; counts without a known page. */
  url?: string
}

const RESERVATION_FORM = 5

/** The pages as the helper module of the scripts numbers them, and whether their addresses name a reservation. */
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

/** What people are told where there is nothing to open: scripts may name anything. */
const nowhere = { keyMap: 'mobile.chat.link-failed' }

export async function openTarget({ path, params = [], reservation, url = '' }: NavigateTarget) {
  const page = NAVIGATE_ROUTES.get(path)
  if (page) {
    const [id, date = ''] = params
    if (page.isReservation && !id) throw nowhere
    const address = page.isReservation
      ? { reservationid: id, occurrencedate: date || MIN_DATE }
      : undefined
    const data =
      reservation && path === RESERVATION_FORM ? { reservation: opened(reservation) } : {}
    return go({ name: `authenticated.${page.name}`, params: address }, { data })
  }
  if (!isWebAddress(url)) throw nowhere
  window.open(url, '_blank', 'noopener,noreferrer')
}

function opened(reservation: ReservationRecord<string>) {
  const reservationsuggestion = { ...reservation, reservationid: reservation.id }
  return suggestedReservation({ w: 0, reservationsuggestion })
}
