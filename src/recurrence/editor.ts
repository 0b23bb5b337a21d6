import type { ReservationRecurrence } from '@/core/records/reservations/recurrence'

/** The props shared by the recurrence editors. */
export interface EditorProps {
  recurrence: ReservationRecurrence
}

export interface EditorEmits {
  change: [patch: Partial<ReservationRecurrence>]
}
