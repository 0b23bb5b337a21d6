import { toTrackedReservation, type ReservationRecord } from '@/core/records/reservation'
import { copyRecord } from '@/core/records/recordCopy'

/** A reservation of its own, on which scripts may do what they like. */
export function copyReservation(reservation: object) {
  return toTrackedReservation(copyRecord(reservation) as ReservationRecord)
}
