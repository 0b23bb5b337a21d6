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

/** The result of a save. An `onSave` handler that replaces the server may return only the id. */
export type Saved = Pick<SavedReservation, 'id'> & {
  occurrence?: Pick<SavedReservation['occurrence'], 'occurrenceDate'>
}

/** Calls `leaveSaved`, then shows the "saved" toast with a link to the reservation. */
export function tellSaved(saved: Saved, timezone?: string | null, newStart?: Date | null) {
  leaveSaved(newStart)
  addSavedToast(saved, timezone)
}

/** Closes all panels, moves the agenda to the new day and clears the cached user statuses. */
export function leaveSaved(newStart?: Date | null) {
  if (newStart) useHeaderDateManagerStore().setDate(newStart)
  useSlideUpNavigatorStore().popAll()
  useUserstatusStore().resetCache()
}

/** `timezone` is the zone that it was saved with, in which the response gives its date. */
export function addSavedToast({ id, occurrence }: Saved, timezone?: string | null) {
  useToastStore().addToast({
    type: TOAST_TYPES.RESERVATION_SAVED,
    message: useIntlStore().t('edit-res.reservation-saved'),
    reservationId: id,
    occurrenceDate: readableDate(occurrence?.occurrenceDate, timezone),
  })
}

/** Converts an occurrence date to the device's time zone, as read requests expect it. */
function readableDate(wireDate: string | undefined, timezone?: string | null) {
  const date = wireDate && convertASPNETtoDate(wireDate)
  // The server's empty date stands for the whole series.
  if (!date || convertDateToASPNET(date) === convertDateToASPNET(null)) return MIN_DATE
  return toServerIsoString(zonedWallClockToUtc(date, ianaZone(timezone)))
}
