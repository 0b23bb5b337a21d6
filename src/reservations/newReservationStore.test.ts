/*
 * Tests the store of the booking in progress against demo data, with a signed-in user and a clock
 * that stands still. The tests cover two paths: updating the context, which adds the host and
 * builds the attendees, and calculating a time slot from work periods or from the current time.
 * Expected times are wall-clock times in the booking's zone, compared as plain dates.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { ATTENDEE_LOCATION, ATTENDEE_TYPE, USER_STATUS } from '@/core/codes'
import { addDays } from '@/core/dates/calendar'
import { toZoneWallClock, zonedWallClockToUtc } from '@/core/dates/dates'
import { serve, serveDemo } from '@/core/testing'
import { useUserStore } from '@/people/userStore'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import { useNewReservationStore } from './newReservationStore'
import { useUserstatusStore } from '@/people/userstatusStore'

const { REQUIRED, OPTIONAL } = ATTENDEE_TYPE

/** 12:30 on a Tuesday, in the time zone of the user's account. */
const now = zonedWallClockToUtc(new Date(2026, 5, 9, 12, 30), 'Europe/London')

/**
 * Months count from 0, so 5 is June. The default day, the 9th, is the one on which the clock
 * stands.
 */
function at(hours: number, minutes = 0, day = 9) {
  return new Date(2026, 5, day, hours, minutes)
}

function slot(from: number, to: number) {
  return { startTime: at(from), endTime: at(to) }
}

beforeEach(async () => {
  // Only Date is faked, so timers and promises still run and the requests below can finish.
  vi.useFakeTimers({ now, toFake: ['Date'] })
  await serveDemo()
  await signInToDemo()
  await useUserStore().loadUsers()
})

test('rules find the groups of a new booking’s host as ids', () => {
  const { attendees } = useNewReservationStore().updateBookingFormContext({})
  const { groupids } = useAuthkitStore()
  expect(groupids).not.toEqual([])
  expect(attendees[0].user?.groups).toEqual(groupids)
})

test('whoever books is the host, once, and where the day says that they work', async () => {
  const booking = useNewReservationStore()
  const me = useUserStore().targetUserId
  await useUserstatusStore().updateuserstatus({ date: at(0), status: USER_STATUS.IN_OFFICE })

  const mine: never[] = []
  // The caller's empty list must stay empty, although a host is added to the booking.
  booking.updateBookingFormContext({ timeSlot: slot(9, 10), requiredattendees: mine })
  // A second update without changes finds the host from the first one and must not add another.
  const { requiredattendees, attendees } = booking.updateBookingFormContext({})
  expect(mine).toEqual([])
  expect(requiredattendees).toHaveLength(1)
  expect(attendees.map(({ userid, isHost }) => [userid, isHost])).toEqual([[me, true]])
  expect(attendees[0].physicallocation).toBe(ATTENDEE_LOCATION.PHYSICAL)

  // Without this the first host would be kept, along with the physical location found for the 9th.
  booking.resetCache()
  // No status was set for the 20th, so the host counts as remote.
  const unknownDay = { startTime: at(9, 0, 20), endTime: at(10, 0, 20) }
  const next = booking.updateBookingFormContext({ timeSlot: unknownDay })
  expect(next.requiredattendees[0].physicallocation).toBe(ATTENDEE_LOCATION.REMOTE)
})

test('attendees are known contacts, by address or id, or what is said of them', () => {
  const booking = useNewReservationStore()
  const { targetUser } = useUserStore()
  // The first entry is found by its address, the second by its id, as it has no address. The third
  // matches no contact and keeps its own name. In each case the attendee type is that of the
  // entry, not of the contact.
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
  // With nothing preselected, the default depends on the slot or, without one, on the next period.
  const halves = desk.workperiods.map((period) => ({ ...period, preselect: false }))
  const forms = (workperiods: object[]) =>
    serve('getdata/forms', { view: [{ ...desk, workperiods }] })

  // Both halves are preselected, and the morning still runs.
  const options = { bookingFormId: desk.id }
  // At 12:30 neither half is over, so the slot spans both, from the next quarter of an hour to the
  // end of the afternoon.
  expect(booking.calculateTimeSlot(null, null, null, options)).toEqual({
    startTime: at(12, 45),
    endTime: at(18),
  })
  // A past day falls back to now; without work periods the slot is the next quarter of an hour.
  expect(booking.calculateTimeSlot(null, at(9, 0, 8))).toEqual({
    startTime: at(12, 45),
    endTime: at(13),
  })

  // The store keeps the forms it has loaded, so the new answer counts only after a reset and
  // another load.
  forms(halves)
  useSettingsStore().resetCache()
  await useSettingsStore().initSettings()
  const tomorrow = at(0, 0, 10)
  // Without a slot, the first period that is still ahead is taken: tomorrow's morning.
  expect(booking.calculateTimeSlot(null, tomorrow, null, options)).toEqual({
    startTime: at(8, 0, 10),
    endTime: at(13, 0, 10),
  })
  // The slot from 14:00 to 15:00 lies in the afternoon and so selects that whole period, on the
  // given day and not on the slot's own.
  expect(booking.calculateTimeSlot(slot(14, 15), tomorrow, null, options)).toEqual({
    startTime: at(13, 0, 10),
    endTime: at(18, 0, 10),
  })
})

test.each(['Asia/Tokyo', 'Europe/Berlin'])(
  'a booking for %s begins soon by the clock there, whatever the device shows',
  async (zone) => {
    await useSettingsStore().initSettings()
    const booking = useNewReservationStore()
    // The context takes the code of a time zone from the settings, which is looked up here by its
    // IANA name.
    const { allTimezones } = useSettingsStore()
    const timezone = allTimezones.find(({ ianacode }) => ianacode === zone)?.code
    expect(timezone).toBeTruthy()
    booking.updateBookingFormContext({ timezone })

    // 12:30 in London is 20:30 in Tokyo and 13:30 in Berlin, so the slots begin at 20:45 and 13:45
    // there.
    const here = toZoneWallClock(now, zone)
    // No day, a past day and today must all lead to the same start.
    for (const day of [null, addDays(here, -1), here]) {
      const { startTime } = booking.calculateTimeSlot(null, day)
      // Converted back to UTC, the start is 15 minutes from now in either zone.
      expect(startTime && zonedWallClockToUtc(startTime, zone)).toEqual(
        new Date(now.getTime() + 15 * 60_000),
      )
    }
  },
)
