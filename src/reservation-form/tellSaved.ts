import { MIN_DATE, TOAST_TYPES } from '@/core/codes'
import { convertASPNETtoDate, toServerIsoString } from '@/core/dates/dates'
import { useUserstatusStore } from '@/people/userstatusStore'
import { useHeaderDateManagerStore } from '@/reservations/headerDateManagerStore'
import { useIntlStore } from '@/session/intlStore'
import { useSlideUpNavigatorStore } from '@/ui/panels/slideUpNavigatorStore'
import { useToastStore } from '@/ui/toasts/toastStore'
import type { Saved } from './formMachine'

/** Says that a reservation is booked, with the way to it. The agenda turns to its new day. */
export function tellSaved({ id, occurrence }: Saved, newStart?: Date | null) {
  if (newStart) useHeaderDateManagerStore().setDate(newStart)
  useSlideUpNavigatorStore().popAll()
  useUserstatusStore().resetCache()
  const occurrenceDate = occurrence?.occurrenceDate
  useToastStore().addToast({
    type: TOAST_TYPES.RESERVATION_SAVED,
    message: useIntlStore().t('edit-res.reservation-saved'),
    reservationId: id,
    occurrenceDate: occurrenceDate
      ? toServerIsoString(convertASPNETtoDate(occurrenceDate))
      : MIN_DATE,
  })
}
