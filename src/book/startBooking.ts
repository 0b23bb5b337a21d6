import type { WallClock } from '@/core/dates/clocks'
import type { BookingFormDefinition } from '@/core/records/bookingForm'
import { useSettingsStore } from '@/profile/settingsStore'
import { useHeaderDateManagerStore } from '@/reservations/headerDateManagerStore'
import { useNewReservationStore } from '@/reservations/newReservationStore'

/** Who comes by a link or the way back has chosen nothing yet: the first form, for the chosen day. */
export function startBooking() {
  const [form] = useSettingsStore().forms
  if (useNewReservationStore().bookingFormContext.bookingFormId || !form) return
  fillIn(form, useHeaderDateManagerStore().selectedDate)
}

/** Begins a booking of its own. */
export function startBookingWith(form: BookingFormDefinition, date: WallClock) {
  useNewReservationStore().resetBookingFormContext()
  fillIn(form, date)
}

function fillIn(form: BookingFormDefinition, day: WallClock) {
  const booking = useNewReservationStore()
  const date = new Date(day)
  const { id: bookingFormId, enableworkperiods, workPeriods } = form
  booking.updateBookingFormContext({
    date,
    bookingFormId,
    workPeriods: enableworkperiods ? workPeriods : null,
    timeSlot: booking.calculateTimeSlot(null, date, null, { bookingFormId }),
  })
}
