/*
 * Renders the agenda page together with the reservation panels and checks what people see when the
 * server's answers change, fail or are many. Each test queues its answers for the poll and for the
 * occurrence reads before it shows the page, because rendering already uses them. The helpers
 * build those answers relative to a faked clock, so that a meeting's hour and a poll's time stamp
 * fit together. Some tests also start a poll or a read through the stores instead of waiting for
 * one.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, h, Suspense } from 'vue'
import { addDays, startOfDay } from '@/core/dates/calendar'
import { convertDateToASPNET } from '@/core/dates/dates'
import { ATTENDEE_TYPE } from '@/core/codes'
import ReservationPanels from '@/reservation-summary/ReservationPanels.vue'
import { RESERVATION_OPTIONS_SLIDE_UP } from '@/reservation-actions/reservationPanelsStore'
import { expectAccessible, serve, serveDemo, show } from '@/core/testing'
import { useUserStore } from '@/people/userStore'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useAgendaStore } from '@/reservations/day/agendaStore'
import { useSyncDataStore } from '@/reservations/sync/syncDataStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import { useSlideUpNavigatorStore } from '@/ui/panels/slideUpNavigatorStore'
import AgendaPage from './AgendaPage.vue'

const OCCURRENCES = 'loadreservationoccurrences'

/**
 * The id is the same for each call, so two results with different subjects count as versions of
 * one reservation. A list of several meetings must overwrite it.
 */
function meeting(subject: string, hour = 9) {
  const start = startOfDay(new Date())
  // The inner Date is a copy, so setHours leaves `start` alone. Hour 23 gives an end of
  // setHours(24), which rolls over to 00:00 of the next day.
  const [startdate, enddate] = [hour, hour + 1].map((time) =>
    new Date(new Date(start).setHours(time)).toISOString(),
  )
  const attendees = [{ userid: 1, attendeetype: ATTENDEE_TYPE.HOST }]
  return { id: '1', subject, startdate, enddate, occurrencedate: startdate, attendees }
}

/** A poll response. `time`, in seconds from now, puts the responses in order. */
function pulled(reservations: boolean, time = 1) {
  const stamp = convertDateToASPNET(new Date(Date.now() + time * 1000))
  const changes = { user: false, location: false, notifications: [], reservations }
  return { ...changes, serverTime: stamp, transDate: stamp }
}

/** The page, rendered after the start-up loads that it depends on. */
const SignedInPage = defineComponent({
  // The awaits in setup suspend the component, so it needs a Suspense above it. Signing in comes
  // first, before the loads that run side by side.
  async setup() {
    await signInToDemo()
    await Promise.all([useUserStore().loadUsers(), useSettingsStore().initSettings()])
    return () => h(AgendaPage)
  },
})

function showPage() {
  return show({
    render: () =>
      h(Suspense, null, { default: () => h('div', [h(SignedInPage), h(ReservationPanels)]) }),
  })
}

// Only Date is faked, so polling and the waits of expect run on real timers. setHours(8) keeps the
// current minutes, which puts the clock between 08:00 and 08:59.
beforeEach(async () => {
  // Before all meetings of the day.
  vi.useFakeTimers({ now: new Date().setHours(8), toFake: ['Date'] })
  await serveDemo()
})

test('a colleague’s change appears by itself, also when the connection was lost meanwhile', async () => {
  // The second poll announces a change, the third fails and the fourth announces nothing.
  serve('Pull', pulled(false), pulled(true, 2), 503, pulled(false, 3))
  // The read that follows the announced change fails. No later poll mentions the change again, so
  // the moved meeting can only appear if the page remembers that it still has to read.
  const reads = serve(OCCURRENCES, [meeting('Budget')], 503, [meeting('Budget, moved', 11)])
  const page = await showPage()
  await expect.element(page.getByRole('heading', { name: 'Budget' })).toBeVisible()
  await expectAccessible(page)

  useSyncDataStore().syncNow()
  await expect.poll(() => reads.length).toBe(2)
  // A failed read must leave the meetings on screen that were there before.
  await expect.element(page.getByRole('heading', { name: 'Budget' })).toBeVisible()
  await expect
    .element(page.getByRole('heading', { name: 'Budget, moved' }), { timeout: 12_000 })
    .toBeVisible()
  await expect.element(page.getByText('– 12:00')).toBeVisible()
})

test('a day that can’t be read says so, can be tried again, and another day can be chosen', async () => {
  serve('Pull', 503)
  // The first read fails, and the one started by the button in the alert finds an empty day.
  serve(OCCURRENCES, 503, [])
  const page = await showPage()
  await page.getByRole('alert').getByRole('button').click()
  await expect.element(page.getByRole('heading', { name: 'No reservations' })).toBeVisible()

  serve(OCCURRENCES, [])
  const otherDay = page.getByRole('option', { selected: false }).first()
  await otherDay.click()
  // Both days are empty, so the heading alone can't tell them apart. A selected option without
  // aria-current proves that the choice has moved off today.
  await expect
    .element(page.getByRole('option', { selected: true }))
    .not.toHaveAttribute('aria-current')
  await expect.element(page.getByRole('heading', { name: 'No reservations' })).toBeVisible()
})

test('a long day is there by name at once, and in full where one looks', async () => {
  serve('Pull', pulled(false))
  // The ids run from 100 to 158 and replace the shared one, so these are 59 separate reservations.
  const day = Array.from({ length: 59 }, (_, index) => ({
    ...meeting(`Meeting ${index}`, 23),
    id: String(100 + index),
  }))
  serve(OCCURRENCES, day)
  const page = await showPage()
  const last = page.getByRole('listitem').filter({ hasText: 'Meeting 58' })
  // The item is far below the visible part, so it is only expected to exist. Its options button is
  // missing until it is scrolled into view.
  await expect.element(last).toBeInTheDocument()
  const options = last.getByRole('button', { name: 'Options' })
  await expect.element(options).not.toBeInTheDocument()

  last.element().scrollIntoView()
  await expect.element(options).toBeVisible()
  await expect.element(last.getByText('– 00:00')).toBeVisible()

  // What joins a part of the day that is on screen is complete, too.
  serve(OCCURRENCES, [...day, { ...meeting('Late guest', 23), id: '999' }])
  await useAgendaStore().loadReservationOccurrences()
  const added = page.getByRole('listitem').filter({ hasText: 'Late guest' })
  await expect.element(added.getByRole('button', { name: 'Options' })).toBeInTheDocument()
})

test('what a colleague deletes takes its options along, and midnight brings the new day', async () => {
  // The last stamp lies 86,400 seconds ahead, which is one day, while the device's clock stays on
  // the old day.
  serve('Pull', pulled(false), pulled(true, 2), pulled(false, 86_400))
  serve(OCCURRENCES, [meeting('Budget', 23)], [])
  const page = await showPage()
  // Kept before the last poll, as the selected date itself moves on.
  const today = useAgendaStore().selectedDate
  await page.getByRole('button', { name: 'Options' }).click()
  const isOpen = () => useSlideUpNavigatorStore().isAlreadyOnStack(RESERVATION_OPTIONS_SLIDE_UP)
  expect(isOpen()).toBe(true)
  // Nobody closes the panel here. It has to go once the second poll has led to the empty read.
  await expect.poll(isOpen, { timeout: 6000 }).toBe(false)

  useSyncDataStore().syncNow()
  await expect.poll(() => useAgendaStore().selectedDate).toEqual(addDays(today, 1))
})
