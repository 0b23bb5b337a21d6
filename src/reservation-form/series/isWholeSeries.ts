import { RECURRENCE_TYPES } from '@/core/codes'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'

/** Neither a single reservation nor one date of a series. */
export function isWholeSeries({ reservationrecurrence }: ReservationOccurrence) {
  const type = reservationrecurrence?.recurrencetype ?? RECURRENCE_TYPES.NONE
  return type !== RECURRENCE_TYPES.NONE && type !== RECURRENCE_TYPES.OCCURRENCE
}
