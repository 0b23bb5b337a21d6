import { emptyStart, type BookingStart } from '@/reservations/bookingStart'

/** The fields of a booking in progress that carry over when another form or time is chosen. */
export function peopleAndPlaces(start: BookingStart) {
  const { requiredattendees, optionalattendees, near, neargroups, scope, buildings } = start
  return { requiredattendees, optionalattendees, near, neargroups, scope, buildings }
}

/** Empty values for those fields, to clear what an abandoned booking left behind. */
export const nobodyAndNowhere = () => peopleAndPlaces(emptyStart())
