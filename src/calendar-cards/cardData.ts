import { RESERVATION_STATUS_TYPES, type ReservationStatusType } from '@/core/codes'

/** What a calendar card shows, as rules may change it. */
export interface CardData {
  line1: string
  line2: string
  /** The only line that may contain simple markup, so plain text in it must be escaped. */
  line3: string
  line4: string
  /** A one-line summary, shown in the status bar. */
  statusBar: string
  /** "#" and six hex digits. */
  bgcolor: string
  color: string
  status: string
  statusType: ReservationStatusType
  /** Lets rules compare `statusType` by name. */
  reservationstatustypes: typeof RESERVATION_STATUS_TYPES
}
