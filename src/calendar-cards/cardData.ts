import { RESERVATION_STATUS_TYPES, type ReservationStatusType } from '@/core/codes'

/** What a calendar card shows, as rules may change it. */
export interface CardData {
  line1: string
  line2: string
  /** The only one with simple markup, so whatever else is in it has to be escaped. */
  line3: string
  line4: string
  /** All of it in one line, shown beside the calendar. */
  statusBar: string
  /** "#" and six digits. */
  bgcolor: string
  color: string
  status: string
  statusType: ReservationStatusType
  /** Lets rules compare `statusType` by name. */
  reservationstatustypes: typeof RESERVATION_STATUS_TYPES
}
