/*
 * Pastes copied reservations into a booking in progress and checks the times, people and orders
 * that come out. Each test puts a reservation in the clipboard store and a time slot in the
 * booking form's context before it pastes, since the paste reads both. The user signed in
 * beforehand is the one who must end up as host.
 */
import { beforeEach, expect, test } from 'vitest'
import { ATTENDEE_LOCATION, ATTENDEE_TYPE } from '@/core/codes'
import { toTrackedReservation } from '@/core/records/reservations/reservation'
import { serveDemo } from '@/core/testing'
import { useUserStore } from '@/people/userStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import { useClipboardStore } from './clipboardStore'
import { useNewReservationStore } from './newReservationStore'
import { pasteReservationFromClipboard } from './pasteReservation'

const { HOST, OPTIONAL } = ATTENDEE_TYPE

/**
 * Hours past 23 roll over to the next day: `at(26)` is 2:00 on 10 June.
 */
function at(hours: number, minutes = 0, day = 9) {
  return new Date(2026, 5, day, hours, minutes)
}

function slot(from: number, to: number) {
  return { startTime: at(from), endTime: at(to) }
}

beforeEach(async () => {
  await serveDemo()
  await signInToDemo()
  await useUserStore().loadUsers()
})

// Each row has the title, the copied start and end hours, the slot, and the expected start and
// end. The shorter length wins: 3 hours in a slot of 1 become 1, while 4 hours in a slot of 10
// stay 4, from 20:00 to midnight.
test.each([
  ['fits', [9, 10], slot(14, 16), [at(14), at(15)]],
  ['is cut', [9, 12], slot(14, 15), [at(14), at(15)]],
  [
    'goes on after midnight',
    [22, 26],
    { startTime: at(20), endTime: at(6, 0, 10) },
    [at(20), at(0, 0, 10)],
  ],
])('a pasted reservation that %s', async (_, [from, to], timeSlot, expected) => {
  const booking = useNewReservationStore()
  const clipboard = toTrackedReservation({ startdate: at(from), enddate: at(to) })
  useClipboardStore().copy(clipboard)
  booking.updateBookingFormContext({ timeSlot })
  const pasted = await pasteReservationFromClipboard()
  expect([pasted.startdate, pasted.enddate]).toEqual(expected)
  // With `keepTimes` the slot is ignored.
  expect((await pasteReservationFromClipboard(true)).startdate).toEqual(at(from))
})

test('pasting makes a new reservation of its own, again and again', async () => {
  const booking = useNewReservationStore()
  const me = useUserStore().targetUserId
  const clipboard = toTrackedReservation({
    id: '7',
    startdate: at(9),
    enddate: at(10),
    checkedinby: 3,
    approved: true,
    attendees: [{ userid: 2, attendeetype: HOST, physicallocation: ATTENDEE_LOCATION.REMOTE }],
    orders: [
      {
        serviceorderid: 1,
        servingtimeoptions: 2,
        servingtimedate: at(9),
        orderitems: [{ serviceorderitemid: 5, quantity: 2 }],
      },
    ],
  })
  // A text snapshot also reveals changes deep inside orders and attendees, which a second
  // reference to the same object would hide.
  const before = JSON.stringify(clipboard)
  useClipboardStore().copy(clipboard)
  booking.updateBookingFormContext({ timeSlot: slot(14, 16) })

  const pasted = await pasteReservationFromClipboard()
  expect(pasted).toMatchObject({ id: '', checkedinby: 0, approved: false })
  // User 2 was the host and becomes optional; the current user wasn't on the list and is appended.
  expect(pasted.attendees.map(({ userid, attendeetype }) => [userid, attendeetype])).toEqual([
    [2, OPTIONAL],
    [me, HOST],
  ])
  expect(pasted.attendees.every(({ name }) => name)).toBe(true)
  // The serving time stays at 9:00 although the reservation now starts at 14:00. The item loses
  // its id, the order keeps its own.
  expect(pasted.orders).toEqual([
    {
      serviceorderid: 1,
      servingtimeoptions: 2,
      servingtimedate: at(9),
      orderitems: [{ serviceorderitemid: 0, quantity: 2 }],
    },
  ])
  expect(JSON.stringify(clipboard)).toBe(before)
  expect(await pasteReservationFromClipboard()).toEqual(pasted)
})
