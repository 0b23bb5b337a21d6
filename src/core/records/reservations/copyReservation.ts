import { toTrackedReservation, type ReservationRecord } from './reservation'
import { copyRecord } from '../recordCopy'

/** A reservation of its own, which people and scripts may change without touching the one on screen. */
export function copyReservation(reservation: object) {
  return toTrackedReservation(copyRecord(reservation) as ReservationRecord)
}
