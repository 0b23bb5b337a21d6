import { toTrackedReservation, type ReservationRecord } from './reservation'
import { copyRecord } from '../recordCopy'

/** A reactive deep copy, which forms and scripts can edit without changing the original. */
export function copyReservation(reservation: object) {
  return toTrackedReservation(copyRecord(reservation) as ReservationRecord)
}
