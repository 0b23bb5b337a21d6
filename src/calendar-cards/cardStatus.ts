import {
  RESERVATION_STATUS_TYPES as STATUS,
  RESERVATION_TYPE_FLAGS,
  type ReservationStatusType,
} from '@/core/codes'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'

export const CARD_STATUS_COLOURS: Record<
  ReservationStatusType,
  { bgcolor: string; color: string }
> = {
  [STATUS.DEFAULT]: { bgcolor: '#B5DFE6', color: '#323642' },
  [STATUS.TENTATIVE]: { bgcolor: '#FFBB56', color: '#323642' },
  [STATUS.CHECK_IN]: { bgcolor: '#FFBB56', color: '#323642' },
  [STATUS.IN_USE]: { bgcolor: '#B5DFE6', color: '#323642' },
  [STATUS.USED]: { bgcolor: '#DDDDDD', color: '#535861' },
  [STATUS.TERMINATED]: { bgcolor: '#FFBB56', color: '#323642' },
  [STATUS.EXTERNAL]: { bgcolor: '#EEEEEE', color: '#576071' },
  [STATUS.PERMANENT]: { bgcolor: '#D0C4E7', color: '#323642' },
  [STATUS.ENDED]: { bgcolor: '#DDDDDD', color: '#323642' },
}

type Subject = Pick<
  ReservationOccurrence,
  | 'approved'
  | 'checkedinby'
  | 'checkinenabled'
  | 'terminated'
  | 'reservationtype'
  | 'utcearliestcheckin'
  | 'utcenddate'
>

/** The status that a card shows. If several apply, the most notable one wins. */
export function cardStatus(reservation: Subject, now: Date): ReservationStatusType {
  const { approved, checkedinby, checkinenabled, terminated, reservationtype } = reservation
  const { utcearliestcheckin: earliest } = reservation
  if (reservationtype & RESERVATION_TYPE_FLAGS.EXTERNAL) return STATUS.EXTERNAL
  if (reservationtype & RESERVATION_TYPE_FLAGS.PERMANENT) return STATUS.PERMANENT
  if (terminated) return STATUS.TERMINATED
  if (checkinenabled && checkedinby) return hasEnded(reservation, now) ? STATUS.USED : STATUS.IN_USE
  if (checkinenabled && earliest && now > earliest) return STATUS.CHECK_IN
  return approved ? STATUS.DEFAULT : STATUS.TENTATIVE
}

/** The key into `CARD_STATUS_COLOURS`: a past reservation gets `ENDED`, unless it is `USED`. */
export function cardColourKey(reservation: Subject, now: Date): ReservationStatusType {
  const status = cardStatus(reservation, now)
  return hasEnded(reservation, now) && status !== STATUS.USED ? STATUS.ENDED : status
}

function hasEnded({ utcenddate }: Subject, now: Date) {
  return Boolean(utcenddate && now > utcenddate)
}
