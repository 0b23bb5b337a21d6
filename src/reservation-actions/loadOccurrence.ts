import { MIN_DATE } from '@/core/codes'
import { toServerIsoString } from '@/core/dates/dates'
import { loadReservationOccurrence } from '@/core/endpoints/reservations'
import type { ReservationOccurrence } from '@/core/records/reservation'
import type { ServerError } from '@/core/server/transport'
import { useIntlStore } from '@/session/intlStore'

/** The reservation as the server has it now, or the series that it belongs to. */
export async function loadOccurrence(reservation: ReservationOccurrence, isSeries = false) {
  const { id, occurrencedate, utcoccurrencedate } = reservation
  // The read goes by the device's clock, which is what the local fields of an instant show.
  const date = utcoccurrencedate ?? occurrencedate
  const occurrence = await loadReservationOccurrence({
    reservationid: id,
    occurrencedate: date && !isSeries ? toServerIsoString(date) : MIN_DATE,
  })
  const gone: ServerError = { message: useIntlStore().t('mobile.reservation.gone') }
  return occurrence ?? Promise.reject(gone)
}
