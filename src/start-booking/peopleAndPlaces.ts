import { emptyStart, type BookingStart } from '@/reservations/bookingStart'

/** What a booking in progress hands on when another form or time is chosen for it. */
export function peopleAndPlaces(start: BookingStart) {
  const { requiredattendees, optionalattendees, near, neargroups, scope, buildings } = start
  return { requiredattendees, optionalattendees, near, neargroups, scope, buildings }
}

/** For a booking of its own: without whom and what an abandoned one was for. */
export const nobodyAndNowhere = () => peopleAndPlaces(emptyStart())
