import type { WallClock } from '@/core/dates/clocks'
import { currentRouteName } from '@/core/navigation'
import type { BookingFormDefinition, WorkPeriod } from '@/core/records/bookingForm'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useUserProfileStore } from '@/profile/userProfileStore'
import { useHeaderDateManagerStore } from '@/reservations/day/headerDateManagerStore'
import { useNewReservationStore } from '@/reservations/newReservationStore'
import { peopleAndPlaces } from './peopleAndPlaces'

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

/** Begins a booking for parts of a day; unless alone, with the people and places of the one in progress. */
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

/** Who is searching already is asked first whether that may go; unless they want no such question. */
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
