import type { BookingFormContext } from '@/reservations/bookingFormContext'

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
