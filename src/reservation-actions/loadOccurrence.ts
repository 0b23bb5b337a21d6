import { MIN_DATE, RECURRENCE_TYPES } from '@/core/codes'
import { toServerIsoString } from '@/core/dates/dates'
import { loadReservationOccurrence, type OccurrenceRequest } from '@/core/endpoints/reservations'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import type { ServerError } from '@/core/server/transport'
import { useIntlStore } from '@/session/intlStore'

/** The reservation as the server has it now, or the series that it belongs to. */
export function loadOccurrence(reservation: ReservationOccurrence, isSeries = false) {
  const address = occurrenceAddress(reservation)
  return readForSave(isSeries ? { ...address, occurrencedate: MIN_DATE } : address)
}

/**
 * Servers may return an occurrence with the recurrence type of its series. This corrects the type,
 * since saving it like that would overwrite the whole series.
 */
export async function readForSave(address: OccurrenceRequest) {
  const occurrence = await readOccurrence(address)
  const recurrence = occurrence.reservationrecurrence
  if (address.occurrencedate !== MIN_DATE && recurrence?.recurrencetype)
    recurrence.recurrencetype = RECURRENCE_TYPES.OCCURRENCE
  return occurrence
}

/** Null if the reservation no longer exists. */
export async function findOccurrence(reservation: ReservationOccurrence) {
  try {
    return await loadReservationOccurrence(occurrenceAddress(reservation))
  } catch (error) {
    // Only the server's own 404 counts; a proxy's error page arrives as an `Error`.
    if (!(error instanceof Error) && (error as ServerError).status === 404) return null
    throw error
  }
}

/** Rejects also when there is no such reservation. */
export async function readOccurrence(address: OccurrenceRequest) {
  const occurrence = await loadReservationOccurrence(address)
  const gone: ServerError = { message: useIntlStore().t('mobile.reservation.gone') }
  return occurrence ?? Promise.reject(gone)
}

/** Identifies an occurrence in read requests and links. */
export function occurrenceAddress({
  id,
  occurrencedate,
  utcoccurrencedate,
}: ReservationOccurrence) {
  // Reads expect the date in the device's time zone, which an instant's local fields give.
  const date = utcoccurrencedate ?? occurrencedate
  return { reservationid: id, occurrencedate: date ? toServerIsoString(date) : MIN_DATE }
}
