import { MIN_DATE } from '@/core/codes'
import { TOAST_TYPES } from '@/ui/toasts/toastTypes'
import {
  convertASPNETtoDate,
  convertDateToASPNET,
  toServerIsoString,
  zonedWallClockToUtc,
} from '@/core/dates/dates'
import type { SavedReservation } from '@/core/endpoints/reservationChanges'
import { useUserstatusStore } from '@/people/userstatusStore'
import { ianaZone } from '@/profile/ianaZone'
import { useHeaderDateManagerStore } from '@/reservations/day/headerDateManagerStore'
import { useIntlStore } from '@/session/intlStore'
import { useSlideUpNavigatorStore } from '@/ui/panels/slideUpNavigatorStore'
import { useToastStore } from '@/ui/toasts/toastStore'

/** What is known of a saved reservation; whoever takes it in place of the server may know less. */
export type Saved = Pick<SavedReservation, 'id'> & {
  occurrence?: Pick<SavedReservation['occurrence'], 'occurrenceDate'>
}

/** Says that a reservation is booked, with the way to it. The agenda turns to its new day. */
export function tellSaved(saved: Saved, timezone?: string | null, newStart?: Date | null) {
  leaveSaved(newStart)
  addSavedToast(saved, timezone)
}

/** Nothing lies over the next page, and the agenda turns to the new day. */
export function leaveSaved(newStart?: Date | null) {
  if (newStart) useHeaderDateManagerStore().setDate(newStart)
  useSlideUpNavigatorStore().popAll()
  useUserstatusStore().resetCache()
}

/** The zone is the one for which it was saved: its clock is that of the answer. */
export function addSavedToast({ id, occurrence }: Saved, timezone?: string | null) {
  useToastStore().addToast({
    type: TOAST_TYPES.RESERVATION_SAVED,
    message: useIntlStore().t('edit-res.reservation-saved'),
    reservationId: id,
    occurrenceDate: readableDate(occurrence?.occurrenceDate, timezone),
  })
}

/** As reads name an occurrence: by the device's clock. */
function readableDate(wireDate: string | undefined, timezone?: string | null) {
  const date = wireDate && convertASPNETtoDate(wireDate)
  // The server's empty date stands for the whole series.
  if (!date || convertDateToASPNET(date) === convertDateToASPNET(null)) return MIN_DATE
  return toServerIsoString(zonedWallClockToUtc(date, ianaZone(timezone)))
}
