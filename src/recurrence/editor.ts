import type { ReservationRecurrence } from '@/core/records/reservations/recurrence'

/** What the editors of the ways to repeat have in common. */
export interface EditorProps {
  recurrence: ReservationRecurrence
}

export interface EditorEmits {
  change: [patch: Partial<ReservationRecurrence>]
}
