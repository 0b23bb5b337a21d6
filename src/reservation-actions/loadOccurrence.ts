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

/** Servers may answer one date with the type of its series. Saved like that, it rewrites all dates. */
export async function readForSave(address: OccurrenceRequest) {
  const occurrence = await readOccurrence(address)
  const recurrence = occurrence.reservationrecurrence
  if (address.occurrencedate !== MIN_DATE && recurrence?.recurrencetype)
    recurrence.recurrencetype = RECURRENCE_TYPES.OCCURRENCE
  return occurrence
}

/** Nothing when there is none any more. */
export async function findOccurrence(reservation: ReservationOccurrence) {
  try {
    return await loadReservationOccurrence(occurrenceAddress(reservation))
  } catch (error) {
    // A proxy's page says nothing about the reservation.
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

/** Names an occurrence to reads, and in links. */
export function occurrenceAddress({
  id,
  occurrencedate,
  utcoccurrencedate,
}: ReservationOccurrence) {
  // Reads go by the device's clock, which is what the local fields of an instant show.
  const date = utcoccurrencedate ?? occurrencedate
  return { reservationid: id, occurrencedate: date ? toServerIsoString(date) : MIN_DATE }
}
