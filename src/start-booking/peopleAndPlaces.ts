import {
  DEFAULT_BOOKING_FORM_CONTEXT,
  type BookingFormContext,
} from '@/reservations/bookingFormContext'

/** What a booking in progress hands on when another form or time is chosen for it. */
export function peopleAndPlaces(context: BookingFormContext) {
  const { hosts, requiredattendees, optionalattendees, seatingCapacity } = context
  const { near, neargroups, scope, buildings } = context
  return {
    hosts,
    requiredattendees,
    optionalattendees,
    seatingCapacity,
    near,
    neargroups,
    scope,
    buildings,
  }
}

/** For a booking of its own: without whom and what an abandoned one was for. */
export const nobodyAndNowhere = () => peopleAndPlaces(structuredClone(DEFAULT_BOOKING_FORM_CONTEXT))
