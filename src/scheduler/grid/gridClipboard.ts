import type { ReservationOccurrence } from '@/core/records/reservations/reservation'

/** What the grid pastes: a copy becomes a new reservation, what was cut is moved. */
export interface GridClipboard {
  reservation: ReservationOccurrence
  isCut: boolean
  /** From which of its places it was taken; the others stay. */
  place?: number
}
