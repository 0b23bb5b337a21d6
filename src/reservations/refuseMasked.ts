import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { useIntlStore } from '@/session/intlStore'
import { Refusal } from '@/session/saveFailure'

/**
 * Throws for a reservation whose details the server has withheld. A save replaces the whole record,
 * so sending it back would delete its people, notes and orders.
 */
export function refuseMasked({ id, isanonymous, attendees }: ReservationOccurrence) {
  if (id && isanonymous && !attendees.some(({ isHost }) => isHost))
    throw new Refusal(useIntlStore().t('mobile.saving.masked'))
}
