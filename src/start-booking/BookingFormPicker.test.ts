import { expect, test, vi } from 'vitest'
import { addDays, startOfDay } from '@/core/dates/calendar'
import { zonedWallClockToUtc } from '@/core/dates/dates'
import { currentRouteName } from '@/core/navigation'
import { serve, serveDemo, show } from '@/core/testing'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useNewReservationStore } from '@/reservations/newReservationStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import BookingFormPicker from './BookingFormPicker.vue'

/** Half past one in the afternoon: the demo organisation's morning is over. */
const now = zonedWallClockToUtc(new Date(2026, 5, 9, 13, 30), 'Europe/London')
const today = startOfDay(now)

const book = { path: '/book', name: 'authenticated.book', component: { render: () => null } }

async function showPicker(selectedDate: Date, resetContext = false) {
  vi.useFakeTimers({ now, toFake: ['Date'] })
  const calls: string[] = []
  const call = (name: string) => () => calls.push(name)
  await serveDemo()
  serve('chat/hooks', { chats: [] })
  const props = {
    selectedDate,
    resetContext,
    onConfirm: call('confirm'),
    onCloseOrBack: call('close'),
    onCloseAllSlideUp: call('close all'),
  }
  const picker = await show(BookingFormPicker, props, {}, [book])
  await signInToDemo()
  await useSettingsStore().initSettings()
  return { calls, desk: picker.getByRole('listitem').filter({ hasText: 'Desks' }) }
}

function chips(form: Awaited<ReturnType<typeof showPicker>>['desk']) {
  const [, ...buttons] = form.getByRole('button').elements()
  return buttons.map(({ textContent }) => textContent?.trim())
}

test('a form is offered with what is left of the day', async () => {
  const { desk, calls } = await showPicker(today)
  await expect.element(desk).toBeVisible()
  expect(chips(desk)).toEqual(['Afternoon'])

  await desk.getByRole('button', { name: 'Desks' }).click()
  expect(calls).toEqual(['confirm', 'close', 'close all'])
  const { timeSlot, workPeriods } = useNewReservationStore().bookingFormContext
  expect(timeSlot?.startTime).toEqual(new Date(2026, 5, 9, 13, 45))
  expect(workPeriods?.map(({ name }) => name)).toEqual(['Afternoon'])
})

test('a work period leads straight to the book page', async () => {
  const { desk, calls } = await showPicker(addDays(today, 1))
  await expect.element(desk).toBeVisible()
  expect(chips(desk)).toEqual(['Morning', 'Afternoon', 'All day'])

  useNewReservationStore().updateBookingFormContext({ near: [7], timezone: 'EST' })
  await desk.getByRole('button', { name: 'All day' }).click()
  expect(calls).toEqual(['close', 'close all'])
  await expect.poll(currentRouteName).toBe('authenticated.book')
  expect(useNewReservationStore().bookingFormContext).toMatchObject({
    bookingFormId: 1,
    near: [7],
    timezone: null,
    timeSlot: { startTime: new Date(2026, 5, 10, 8), endTime: new Date(2026, 5, 10, 18) },
  })
})

test.each(['Desks', 'All day'])('“%s” for a booking of its own invites nobody', async (name) => {
  const { desk } = await showPicker(addDays(today, 1), true)
  await expect.element(desk).toBeVisible()
  const booking = useNewReservationStore()
  booking.updateBookingFormContext({ near: [7], optionalattendees: [{ userid: 7 }] })
  await desk.getByRole('button', { name }).click()
  expect(booking.bookingFormContext).toMatchObject({ near: [], optionalattendees: [] })
})
