import { RESERVATION_STATUS_TYPES, type ReservationStatusType } from '@/core/codes'

/**
 * What a calendar card shows. Rules change it, so the texts may hold simple markup and whatever else
 * is in them has to be escaped.
 */
export interface CardData {
  line1: string
  line2: string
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
