import { RESERVATION_TYPE_FLAGS } from '@/core/codes'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'

/** The reservation fields that only the server sets; the sandbox lets administrators edit them. */
export type ServerProps = Pick<
  ReservationOccurrence,
  | 'checkedinby'
  | 'checkinenabled'
  | 'earliestcheckin'
  | 'terminated'
  | 'approved'
  | 'reservationtype'
  | 'id'
>

export function sampleServerProps(): ServerProps {
  return {
    checkedinby: 0,
    checkinenabled: true,
    earliestcheckin: new Date(Date.now() - 1_800_000),
    terminated: false,
    approved: false,
    reservationtype: RESERVATION_TYPE_FLAGS.RESERVATION,
    id: 'TESTID',
  }
}
