import type { WallClock } from '@/core/dates/clocks'
import { currentRouteName } from '@/core/navigation'
import type { BookingFormDefinition, WorkPeriod } from '@/core/records/bookingForm'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useUserProfileStore } from '@/profile/userProfileStore'
import { useHeaderDateManagerStore } from '@/reservations/day/headerDateManagerStore'
import { useNewReservationStore } from '@/reservations/newReservationStore'
import { peopleAndPlaces } from './peopleAndPlaces'

/** Defaults to the first form and the selected day if no form is set, as after a link or Back. */
export function startBooking() {
  const [form] = useSettingsStore().forms
  if (useNewReservationStore().bookingFormContext.bookingFormId || !form) return
  fillIn(form, useHeaderDateManagerStore().selectedDate)
}

/** Starts a fresh booking, discarding the one in progress. */
export function startBookingWith(form: BookingFormDefinition, date: WallClock) {
  useNewReservationStore().resetBookingFormContext()
  fillIn(form, date)
}

/** Starts a booking for work periods. Keeps the current people and places unless `isAlone`. */
export function startWithPeriods(
  { id: bookingFormId }: BookingFormDefinition,
  date: WallClock,
  workPeriods: WorkPeriod[],
  isAlone = false,
) {
  const booking = useNewReservationStore()
  const carried = isAlone ? {} : peopleAndPlaces(booking.bookingFormContext)
  const timeSlot = booking.calculateTimeSlot(null, date, null, { workPeriods, bookingFormId })
  booking.resetBookingFormContext()
  booking.updateBookingFormContext({
    ...carried,
    bookingFormId,
    timeSlot,
    workPeriods,
    forceNewBookingForm: true,
  })
}

/** Whether to ask before replacing a search: on the book page, unless the user has opted out. */
export function mustAskBeforeStart() {
  const { profile, KEYS } = useUserProfileStore()
  const mayStart = profile.getValue(KEYS.startNewReservationOnFormChange)
  return !mayStart && currentRouteName().includes('authenticated.book')
}

function fillIn(form: BookingFormDefinition, day: WallClock) {
  const booking = useNewReservationStore()
  const date = new Date(day)
  const { id: bookingFormId, enableworkperiods, workPeriods } = form
  booking.updateBookingFormContext({
    bookingFormId,
    workPeriods: enableworkperiods ? workPeriods : null,
    timeSlot: booking.calculateTimeSlot(null, date, null, { bookingFormId }),
  })
}
