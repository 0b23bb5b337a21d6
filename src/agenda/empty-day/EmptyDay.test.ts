/*
 * Shows an empty day under different work statuses and checks which booking forms it offers and
 * what a press on one of them prepares. The status answer is served first, then the component is
 * rendered, and only then do sign-in and settings follow, so the offers have to appear in a
 * component that is already on screen. The last test reads the result from the booking store and
 * the router.
 */
import { beforeEach, expect, test } from 'vitest'
import { h } from 'vue'
import { USER_STATUS, type UserStatus } from '@/core/codes'
import { addDays, startOfDay } from '@/core/dates/calendar'
import { toServerIsoString } from '@/core/dates/dates'
import { currentRouteName } from '@/core/navigation'
import { serve, serveDemo, show } from '@/core/testing'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useNewReservationStore } from '@/reservations/newReservationStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import EmptyDay from './EmptyDay.vue'

const { IN_OFFICE, AT_HOME, NOT_WORKING } = USER_STATUS
const today = startOfDay(new Date())

beforeEach(async () => {
  await serveDemo()
})

async function showDay(status: UserStatus[], selectedDate = today) {
  // The answer carries the same day as the component, since a status belongs to one date.
  const date = toServerIsoString(selectedDate)
  serve('getuserstatus', [{ date, status, explicit: false }])
  // An empty page under the name that a press navigates to, so that the navigation can succeed.
  const book = { path: '/book', name: 'authenticated.book', component: { render: () => null } }
  const shown = await show(() => h(EmptyDay, { selectedDate }), {}, {}, [book])
  await signInToDemo()
  await useSettingsStore().initSettings()
  return shown
}

/**
 * Anchored at both ends, so a longer name that merely contains one of these isn't counted.
 */
const FORMS = /^(Desks|Meeting rooms|Parking|Pool cars|Private rooms)$/

// `tiles` counts the buttons and `cards` the headings that bear a form's name. With `days: -1` the
// day is yesterday, and even the office status then offers nothing.
test.for([
  { where: 'in the office', status: [IN_OFFICE], tiles: 3, cards: 2 },
  { where: 'partly in the office', status: [IN_OFFICE, AT_HOME], tiles: 3, cards: 2 },
  { where: 'at home', status: [AT_HOME], tiles: 1, cards: 0 },
  { where: 'not at work', status: [NOT_WORKING], tiles: 0, cards: 0, title: 'Not working' },
  { where: 'nobody knows where', status: [], tiles: 0, cards: 0 },
  { where: 'in the office, which is over', status: [IN_OFFICE], days: -1, tiles: 0, cards: 0 },
])('an empty day $where offers what can be booked there', async (day) => {
  const shown = await showDay(day.status, addDays(today, day.days ?? 0))
  const title = day.title ?? 'No reservations'
  await expect.element(shown.getByRole('heading', { level: 2 }).first()).toHaveTextContent(title)
  // The buttons depend on settings that load after the first rendering, so their number is polled.
  await expect
    .poll(() => shown.getByRole('button', { name: FORMS }).elements().length)
    .toBe(day.tiles)
  expect(shown.getByRole('heading', { name: FORMS }).elements()).toHaveLength(day.cards)
})

test('a press begins a booking of its own for that day', async () => {
  const tomorrow = addDays(today, 1)
  const shown = await showDay([IN_OFFICE], tomorrow)
  const booking = useNewReservationStore()
  // Stands for what an earlier booking left behind. The press has to clear this place, or the new
  // booking would start with it.
  booking.updateBookingFormContext({ locations: [1] })
  await shown.getByRole('button', { name: 'Meeting rooms' }).click()
  const { locations, bookingFormId, timeSlot } = booking.bookingFormContext
  expect(locations).toEqual([])
  expect(useSettingsStore().forms.find(({ id }) => id === bookingFormId)?.menu).toBe(
    'Meeting rooms',
  )
  // A missing time slot falls back to today, which differs from tomorrow and so fails the test.
  expect(startOfDay(timeSlot?.startTime ?? today)).toEqual(tomorrow)
  await expect.poll(currentRouteName).toBe('authenticated.book')
})
