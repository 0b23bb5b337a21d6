import { expect, test } from 'vitest'
import { toTrackedReservation } from '@/core/records/reservations/reservation'
import {
  isAttendeeRemote,
  isAttendingSpeceficLocation,
  isTargetUserIsHostOrAttendee,
} from './attendeeRoles'

test("tells how the user takes part in a reservation's places", () => {
  const now = new Date()
  const reservation = toTrackedReservation({
    startdate: now,
    enddate: now,
    attendees: [
      { userid: 7, locationid: 42, physicallocation: 1 },
      { userid: 8, locationid: 0, physicallocation: 2 },
    ],
  })
  const asked = [{ id: '7' }, { id: 8 }, { id: 9 }].map((user) => [
    isTargetUserIsHostOrAttendee(reservation.attendees, user.id),
    isAttendingSpeceficLocation(reservation, user),
    isAttendeeRemote(reservation, user),
  ])
  expect(asked).toEqual([
    [true, true, false],
    [true, false, true],
    [false, false, false],
  ])
})
