import { beforeEach, expect, test, vi } from 'vitest'
import { ATTENDEE_LOCATION, ATTENDEE_TYPE, USER_STATUS } from '@/core/codes'
import { toTrackedReservation } from '@/core/records/reservation'
import type { Service } from '@/core/records/service'
import { serve, serveDemo } from '@/core/testing'
import { useUserStore } from '@/people/userStore'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useServiceInfoStore } from '@/places/serviceInfoStore'
import { useSettingsStore } from '@/profile/settingsStore'
import { signInToDemo } from '@/session/signInToDemo'
import { useNewReservationStore } from './newReservationStore'
import { useUserstatusStore } from '@/people/userstatusStore'

const { HOST, REQUIRED, OPTIONAL } = ATTENDEE_TYPE

/** Half past twelve on a Tuesday. */
const now = new Date(2026, 5, 9, 12, 30)

function at(hours: number, minutes = 0, day = 9) {
  return new Date(2026, 5, day, hours, minutes)
}

function slot(from: number, to: number) {
  return { startTime: at(from), endTime: at(to) }
}

beforeEach(async () => {
  vi.useFakeTimers({ now, toFake: ['Date'] })
  await serveDemo()
  await signInToDemo()
  await useUserStore().loadUsers()
})

test('whoever books is the host, once, and where the day says that they work', async () => {
  const booking = useNewReservationStore()
  const me = useUserStore().targetUserId
  await useUserstatusStore().updateuserstatus({ date: at(0), status: USER_STATUS.IN_OFFICE })

  const mine: never[] = []
  booking.updateBookingFormContext({ timeSlot: slot(9, 10), hosts: mine })
  const { hosts, requiredattendees, attendees, startDate } = booking.updateBookingFormContext({})
  expect(mine).toEqual([])
  expect(hosts).toHaveLength(1)
  expect(requiredattendees).toHaveLength(1)
  expect(attendees.map(({ userid, isHost }) => [userid, isHost])).toEqual([[me, true]])
  expect(attendees[0].physicallocation).toBe(ATTENDEE_LOCATION.PHYSICAL)
  expect(startDate).toEqual(at(9))

  booking.resetCache()
  const unknownDay = { startTime: at(9, 0, 20), endTime: at(10, 0, 20) }
  const next = booking.updateBookingFormContext({ timeSlot: unknownDay })
  expect(next.hosts[0].physicallocation).toBe(ATTENDEE_LOCATION.REMOTE)

  booking.resetCache()
  expect(booking.updateBookingFormContext({ edit: true }).hosts).toEqual([])
})

test('attendees are known contacts, by address or id, or what is said of them', () => {
  const booking = useNewReservationStore()
  const { targetUser } = useUserStore()
  const attendees = booking.getAppointmentAttendeesByContacts([
    { email: targetUser.email, attendeetype: REQUIRED },
    { userid: targetUser.id ?? 0, attendeetype: OPTIONAL },
    { userid: 999, name: 'Guest', email: 'guest@elsewhere.example', attendeetype: OPTIONAL },
  ])
  expect(attendees.map(({ name, attendeetype }) => [name, attendeetype])).toEqual([
    [targetUser.name, REQUIRED],
    [targetUser.name, OPTIONAL],
    ['Guest', OPTIONAL],
  ])
})

test('a time slot follows the work periods of the form', async () => {
  await useSettingsStore().initSettings()
  const booking = useNewReservationStore()
  const [desk] = useSettingsStore().forms
  const halves = desk.workperiods.map((period) => ({ ...period, preselect: false }))
  const forms = (workperiods: object[]) =>
    serve('getdata/forms', { view: [{ ...desk, workperiods }] })

  // Both halves are preselected, and the morning still runs.
  const options = { bookingFormId: desk.id }
  expect(booking.calculateTimeSlot(null, null, null, options)).toEqual({
    startTime: at(12, 45),
    endTime: at(18),
  })
  // A day that is over gives way to now, and a form without periods to the next quarter.
  expect(booking.calculateTimeSlot(null, at(9, 0, 8))).toEqual({
    startTime: at(12, 45),
    endTime: at(13),
  })

  forms(halves)
  useSettingsStore().resetCache()
  await useSettingsStore().initSettings()
  const tomorrow = at(0, 0, 10)
  expect(booking.calculateTimeSlot(null, tomorrow, null, options)).toEqual({
    startTime: at(8, 0, 10),
    endTime: at(13, 0, 10),
  })
  expect(booking.calculateTimeSlot(slot(14, 15), tomorrow, null, options)).toEqual({
    startTime: at(13, 0, 10),
    endTime: at(18, 0, 10),
  })
})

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
  booking.updateBookingFormContext({ clipboard, timeSlot })
  const pasted = await booking.pasteReservationFromClipboard()
  expect([pasted.startdate, pasted.enddate]).toEqual(expected)
  expect((await booking.pasteReservationFromClipboard(true)).startdate).toEqual(at(from))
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
        link: 3,
        servingtimedate: at(9),
        orderitems: [{ serviceorderitemid: 5, quantity: 2 }],
      },
    ],
  })
  const before = JSON.stringify(clipboard)
  booking.updateBookingFormContext({ clipboard, timeSlot: slot(14, 16) })

  const pasted = await booking.pasteReservationFromClipboard()
  expect(pasted).toMatchObject({ id: '', checkedinby: 0, approved: false })
  expect(pasted.attendees.map(({ userid, attendeetype }) => [userid, attendeetype])).toEqual([
    [2, OPTIONAL],
    [me, HOST],
  ])
  expect(pasted.attendees.every(({ name }) => name)).toBe(true)
  expect(pasted.orders).toEqual([
    { serviceorderid: 1, link: 1, orderitems: [{ serviceorderitemid: 0, quantity: 2 }] },
  ])
  expect(JSON.stringify(clipboard)).toBe(before)
  expect(await booking.pasteReservationFromClipboard()).toEqual(pasted)
})

test('preparation and clean-up take as long as the slowest place or service needs', async () => {
  useLocationInfoStore().updateCache([
    { id: 1, name: 'Hall', preparationTime: 10, cleanupTime: 5 },
    { id: 2, name: 'Kitchen', preparationTime: 25 },
  ])
  useServiceInfoStore().updateCache([{ id: 9, name: 'Banquet', cleanupTime: 40 } as Service])
  const booking = useNewReservationStore()
  const dates = { startdate: at(9), enddate: at(10) }
  const bare = toTrackedReservation({ ...dates, custompreparationtime: 20 })
  expect(await booking.getMinPreparationTime(bare)).toBe(0)
  expect(await booking.getMaxPreparationTime(bare)).toBe(20)

  const full = toTrackedReservation({ ...dates, locations: [1, 2], services: [9] })
  expect(await booking.getMaxPreparationTime(full)).toBe(25)
  expect(await booking.getMinCleanupTime(full)).toBe(40)
})
