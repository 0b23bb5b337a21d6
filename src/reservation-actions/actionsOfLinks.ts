import { SCAN_ACTIONS } from '@/core/appLinks'
import type { ActionName } from './reservationActions'

/** The action that a link names, for those that need nothing but the reservation. */
export const actionsOfLinks = new Map<string, ActionName>([
  [SCAN_ACTIONS.CHECK_IN, 'checkIn'],
  [SCAN_ACTIONS.APPROVE, 'approve'],
  [SCAN_ACTIONS.CONFIRM_ATTENDANCE, 'confirmAttendance'],
  [SCAN_ACTIONS.END_NOW, 'checkOut'],
])
