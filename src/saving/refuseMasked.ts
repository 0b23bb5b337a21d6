import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import type { ServerError } from '@/core/server/transport'
import { useIntlStore } from '@/session/intlStore'

/**
 * Throws for a reservation whose details the server has withheld. A save replaces the whole record,
 * so sending it back would delete its people, notes and orders.
 */
export function refuseMasked({ isanonymous, attendees }: ReservationOccurrence) {
  if (isanonymous && !attendees.some(({ isHost }) => isHost))
    throw { message: useIntlStore().t('mobile.saving.masked') } satisfies ServerError
}
