import { useSettingsStore } from '@/profile/settingsStore'
import { useHeaderDateManagerStore } from '@/reservations/headerDateManagerStore'
import { useNewReservationStore } from '@/reservations/newReservationStore'

/** Who comes by a link or the way back has chosen nothing yet: the first form, for the chosen day. */
export function startBooking() {
  const booking = useNewReservationStore()
  const [form] = useSettingsStore().forms
  if (booking.bookingFormContext.bookingFormId || !form) return
  const date = new Date(useHeaderDateManagerStore().selectedDate)
  const { id: bookingFormId, enableworkperiods, workPeriods } = form
  booking.updateBookingFormContext({
    date,
    bookingFormId,
    workPeriods: enableworkperiods ? workPeriods : null,
    timeSlot: booking.calculateTimeSlot(null, date, null, { bookingFormId }),
  })
}
