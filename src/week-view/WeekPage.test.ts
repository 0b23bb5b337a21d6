/*
 * Tests the week page in a real browser against a demo server, with single answers replaced to
 * bring about a failure, a delay or certain days off. Before each test, the viewport is made
 * narrow, the date is fixed at noon and the demo's answers are installed, followed by the
 * replacements. `showWeek` then signs in, loads the stores and renders the page beside the root
 * for its panels. Expected days are counted from `today`: even offsets are working days, odd ones
 * are off.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page as browser } from 'vitest/browser'
import { defineComponent, h, Suspense } from 'vue'
import { addDays, startOfDay } from '@/core/dates/calendar'
import { toServerIsoString } from '@/core/dates/dates'
import { USER_STATUS } from '@/core/codes'
import { expectAccessible, serve, serveDemo, show, type AskedRequest } from '@/core/testing'
import { useUserStore } from '@/people/userStore'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useUserProfileStore } from '@/profile/userProfileStore'
import { useReservationPanelsStore } from '@/reservation-actions/reservationPanelsStore'
import { useActionRun } from '@/reservation-actions/useActionRun'
import { useNewReservationStore } from '@/reservations/newReservationStore'
import { useFeatureFlagsStore } from '@/session/featureFlagsStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import { useOperationHandlerStore } from '@/ui/operations/operationHandlerStore'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import { useToastStore } from '@/ui/toasts/toastStore'
import WeekPage from './WeekPage.vue'

/**
 * Read once from the real clock. The fake times are derived from it, so both name the same day.
 */
const today = startOfDay(new Date())

const SignedInPage = defineComponent({
  // An async setup needs the `Suspense` in `showWeek`. `WeekPage` isn't created until everything
  // here has finished, so it finds the person signed in and the stores filled.
  async setup() {
    await signInToDemo()
    await Promise.all([
      useUserStore().loadUsers(),
      useSettingsStore().initSettings(),
      useFeatureFlagsStore().load(),
    ])
    const { profile, KEYS } = useUserProfileStore()
    // Has to come before the page is created, which then starts with one colleague chosen.
    await profile.setKey(KEYS.mobileWeekViewFilters, { users: [2], groups: [] })
    return () => h(WeekPage)
  },
})

function showWeek() {
  return show({
    render: () => h(Suspense, null, { default: () => h('div', [h(SignedInPage), h(ModalRoot)]) }),
  })
}

/** Every second day is off. */
function statuses({ body }: AskedRequest) {
  const { datefrom, dateto } = body as { datefrom: string; dateto: string }
  const days = []
  for (let index = -70; index < 140; index++) {
    const date = toServerIsoString(addDays(today, index))
    // For days before today the remainder is -1, which is truthy too, so odd days are off on both
    // sides.
    const status = [index % 2 ? USER_STATUS.NOT_WORKING : USER_STATUS.IN_OFFICE]
    // Compares the dates as strings, which works as long as both sides have the same format. Both
    // ends are included.
    if (date >= datefrom && date <= dateto)
      days.push({ date, status, explicit: true, buildingid: null, buildingids: [] })
  }
  return days
}

beforeEach(async () => {
  // Tests that need a second day on screen widen this to 700.
  await browser.viewport(400, 800)
  // Fix the time at noon: late in the evening, no reservations would be upcoming.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(today).setHours(12) })
  // The demo comes first, so that the answers below replace its own.
  await serveDemo()
  serve('getuserstatus', statuses)
  // The poll never answers, so that nothing reloads by itself.
  serve('Pull', () => new Promise(() => {}))
})

test('quick presses are all counted, and lead from one working day to the next', async () => {
  const week = await showWeek()
  const next = week.getByRole('button', { name: 'Next day' })
  await expect.element(next).toBeEnabled()
  const button = next.element() as HTMLElement
  // Nothing is awaited between the presses, so none can rely on a re-render after the one before.
  // Each skips a day off: from 0 to 2, 4 and 6.
  for (let press = 0; press < 3; press++) button.click()
  // The `\D` in the pattern keeps day 2 from passing for day 21.
  const day = addDays(today, 6).getDate()
  await expect
    .element(week.getByRole('heading', { level: 2 }))
    .toHaveTextContent(new RegExp(`^${day}\\D`))
  await expectAccessible(week)
})

test('whoever comes back to the page finds it fresh, and on the next day today’s', async () => {
  // `serve` returns the list of requests received, which grows as they come in.
  const asked = serve('colleagueslocationbyday', { buildings: [] })
  const week = await showWeek()
  await expect.element(week.getByText('None of your colleagues are there')).toBeVisible()
  function comeBackAfter(minutes: number) {
    // Starts from the current fake time, so the calls add up. Only `Date` is faked; the timers
    // behind the polling stay real.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + minutes * 60_000 })
    document.dispatchEvent(new Event('visibilitychange'))
  }
  const count = asked.length
  comeBackAfter(6)
  await expect.poll(() => asked.length).toBeGreaterThan(count)
  // Two days on is an even offset, hence a working day that can itself be shown.
  comeBackAfter(2 * 24 * 60)
  await expect
    .element(week.getByRole('heading', { level: 2 }))
    .toHaveTextContent(new RegExp(`^${addDays(today, 2).getDate()}\\D`))
})

test('a day that can’t be read says so and can be tried again, while the rest of it is there', async () => {
  // Read at each request, so one assignment later mends both answers.
  let isDown = true
  serve('loadreservationoccurrences', () => (isDown ? 500 : []))
  serve('colleagueslocationbyday', () => (isDown ? 500 : { buildings: [] }))
  const week = await showWeek()
  const failure = week.getByRole('alert').filter({ hasText: 'reservations couldn’t be loaded' })
  await expect.element(failure).toBeVisible()
  await expect.element(week.getByText('Who comes that day couldn’t be loaded')).toBeVisible()
  await expect.element(week.getByText('Coming to Harbour House?')).toBeVisible()
  isDown = false
  // The button in the reservations' alert has to load the colleagues again as well, as the last
  // expectation shows.
  await failure.getByRole('button', { name: 'Try again' }).click()
  await expect.element(week.getByText('Create a reservation')).toBeVisible()
  await expect.element(week.getByText('None of your colleagues are there')).toBeVisible()
})

test('a building that can’t be saved stays to be chosen', async () => {
  serve('updateuserstatus', 500)
  const week = await showWeek()
  await week.getByRole('button', { name: 'Show the list of buildings' }).click()
  const panel = browser.getByRole('dialog')
  // Choosing a building saves it, which fails here. The panel must show the failure and still
  // offer the choice.
  await panel.getByRole('button', { name: 'Select building' }).first().click()
  await expect.element(panel.getByRole('alert')).toBeVisible()
  await expect.element(panel.getByRole('heading', { name: 'Select building' })).toBeVisible()
})

test('a search leads through all pages, also when one of them fails at first', async () => {
  // Kept so that the replacement below can pass requests on to the demo while `isDown` is false.
  const demo = await serveDemo()
  let isDown = false
  serve('getdata/buildings', ({ url, headers }: AskedRequest) =>
    isDown ? 503 : demo.fetch(new Request(url, { headers })),
  )
  const week = await showWeek()
  await week.getByRole('button', { name: 'Select building' }).click()
  const panel = browser.getByRole('dialog')
  await panel.getByRole('textbox').or(panel.getByRole('searchbox')).fill('study')
  const found = panel.getByRole('listitem')
  await expect.element(panel.getByText('Study Centre Exeter')).toBeVisible()
  // The search finds 23 buildings in pages of ten, so the list grows from 10 to 20 to 23.
  expect(found.elements()).toHaveLength(10)
  const more = panel.getByRole('button', { name: 'Load more' })
  await more.click()
  await expect.poll(() => found.elements().length).toBe(20)

  isDown = true
  // The failed page must not cost the 20 already found. Trying again fetches that same page: 23 in
  // the end means nothing was skipped or doubled.
  await more.click()
  await expect.element(panel.getByRole('alert')).toBeVisible()
  expect(found.elements()).toHaveLength(20)
  isDown = false
  await panel.getByRole('alert').getByRole('button', { name: 'Try again' }).click()
  await expect.poll(() => found.elements().length).toBe(23)
  await expect.element(more).not.toBeInTheDocument()
})

test('a day that can’t be read again after an action says so', async () => {
  const week = await showWeek()
  await week.getByRole('button', { name: 'Quarterly budget review' }).click()
  // Replaced only once the week is there, so the first load succeeds and just the refresh fails.
  serve('loadreservationoccurrences', 500)
  // The action itself succeeds, so the error can only come from reading the page again afterwards.
  await useActionRun(useReservationPanelsStore().refreshPage).run(async () => 'done')
  expect(useOperationHandlerStore().error?.title).toBe('The reservation couldn’t be refreshed')
})

test('what runs now is on, not to come', async () => {
  const week = await showWeek()
  const sectionOf = (subject: string) =>
    week.getByText(subject).element().closest('section')?.querySelector('h4')?.textContent
  // `sectionOf` looks the element up at once without waiting, so the reservations have to be on
  // screen first.
  await expect.element(week.getByText('Quarterly budget review')).toBeVisible()
  expect(sectionOf('Service design critique')).toContain('For today')
  expect(sectionOf('Quarterly budget review')).toContain('Upcoming')
})

test('an open activity stands under the day on which it takes place here, whatever the day by UTC', async () => {
  // Sets the hours in local time and converts to UTC, as the server sends it. One hour ahead of
  // UTC, 23:00 today and 0:00 tomorrow become 22:00 and 23:00 of the same UTC day, so sorting by
  // UTC would put both activities under today.
  const at = (day: number, hours: number) =>
    new Date(addDays(today, day).setHours(hours)).toISOString()
  const card = (subject: string, day: number, hours: number) => ({
    id: subject,
    subject,
    startdate: at(day, hours),
    enddate: at(day, hours + 1),
    occurrencedate: at(day, hours),
  })
  const asked = serve('loadopenreservationcards', [
    card('Night run', 0, 23),
    card('Early yoga', 1, 0),
  ])
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(today).setHours(12) })
  const week = await showWeek()
  await expect.element(week.getByText('Night run')).toBeVisible()
  expect(week.getByText('Early yoga').query()).toBeNull()
  // The request begins a day early, because east of UTC a local day starts on the previous UTC
  // day.
  expect(asked[0]?.body).toMatchObject({
    date: toServerIsoString(addDays(today, -1)),
    range: 3,
    timezone: 'UTC',
  })
})

test('a booking that begins here invites nobody from an abandoned one', async () => {
  serve('chat/hooks', { chats: [] })
  const week = await showWeek()
  const begin = week.getByRole('button', { name: 'New reservation' })
  await expect.element(begin.first()).toBeVisible()
  const booking = useNewReservationStore()
  // Stands for what an abandoned booking leaves in the store.
  booking.updateBookingFormContext({ optionalattendees: [{ userid: 7 }] })
  await begin.first().click()
  // Wait for the panel before reading the store, since the new booking has begun by then.
  await expect.element(browser.getByRole('dialog').getByText('Meeting rooms')).toBeVisible()
  expect(booking.bookingFormContext.optionalattendees).toEqual([])
})

test('a proposed desk that couldn’t be booked is tried again, and booked once', async () => {
  const demo = await serveDemo()
  let isDown = true
  // No reservation is found after the failure, so trying again may send the booking a second time.
  serve('loadreservationoccurrences', [])
  const bookings = serve('Save6', ({ url, method, headers, body }: AskedRequest) =>
    isDown ? 503 : demo.fetch(new Request(url, { method, headers, body: JSON.stringify(body) })),
  )
  const week = await showWeek()
  // Today may be over.
  await week.getByRole('button', { name: 'Next day' }).click()
  const book = week.getByRole('button', { name: 'Quick book' })
  await book.click()
  const dialog = browser.getByRole('dialog')
  await expect.element(dialog).toHaveTextContent('isn’t known yet')
  isDown = false
  await dialog.getByRole('button', { name: 'Try again' }).click()
  await expect.poll(() => useToastStore().toastsList).toHaveLength(1)
  await expect.element(book).toHaveAttribute('aria-disabled', 'true')
  // Two requests with the same body: the failed one and its repetition.
  expect(bookings.map(({ body }) => body)).toEqual([bookings[0]?.body, bookings[0]?.body])
})

test('a proposed desk whose booking was never answered isn’t booked twice', async () => {
  const demo = await serveDemo()
  const pass = ({ url, method, headers, body }: AskedRequest) =>
    demo.fetch(new Request(url, { method, headers, body: JSON.stringify(body) }))
  const bookings = serve('Save6', async (request: AskedRequest) => {
    // The booking does reach the demo; only its answer is lost.
    await pass(request)
    throw new TypeError('Failed to fetch')
  })
  let isDown = true
  serve('loadreservationoccurrences', (request: AskedRequest) => {
    // Before the booking, the day is empty. Afterwards, the list fails at first, which leaves the
    // outcome unknown, and then comes from the demo with the booking in it.
    if (!bookings.length) return []
    return isDown ? 503 : pass(request)
  })
  const week = await showWeek()
  await week.getByRole('button', { name: 'Next day' }).click()
  await week.getByRole('button', { name: 'Quick book' }).click()
  const dialog = browser.getByRole('dialog')
  await expect.element(dialog).toHaveTextContent('isn’t known yet')
  isDown = false
  await dialog.getByRole('button', { name: 'Try again' }).click()
  await expect.poll(() => useToastStore().toastsList).toHaveLength(1)
  // Trying again finds the booking in the list, so it must not be sent a second time.
  expect(bookings).toHaveLength(1)
})

test('a day on which somebody works after all is shown once the week is read again', async () => {
  await browser.viewport(700, 800)
  let isOff = true
  serve('getuserstatus', (request: AskedRequest) =>
    statuses(request).map((day) => (isOff ? day : { ...day, status: [USER_STATUS.IN_OFFICE] })),
  )
  const week = await showWeek()
  // A day with a proposed desk may hold headings of its own.
  const second = week.getByRole('heading', { level: 2, name: /^\d/ }).nth(1)
  const startOf = (days: number) => new RegExp(`^${addDays(today, days).getDate()}\\D`)
  // Tomorrow is off, so the second heading is the day after. Once nobody is off, it becomes
  // tomorrow's.
  await expect.element(second).toHaveTextContent(startOf(2))
  isOff = false
  await week.getByRole('button', { name: /^Refresh/ }).click()
  await expect.element(second).toHaveTextContent(startOf(1))
})

test('a slow answer about days off holds nothing back, and is taken up when it comes', async () => {
  await browser.viewport(700, 800)
  // The promise below replaces this at once with its own `resolve`.
  let answer = () => {}
  const held = new Promise<void>((resolve) => (answer = resolve))
  serve('getuserstatus', async (request: AskedRequest) => (await held, statuses(request)))
  const week = await showWeek()
  const second = week.getByRole('heading', { level: 2, name: /^\d/ }).nth(1)
  const startOf = (days: number) => new RegExp(`^${addDays(today, days).getDate()}\\D`)
  const notice = week.getByText(/days off/i)
  // Without an answer the page treats every day as a working day, so tomorrow comes second until
  // the answer takes it out.
  await expect.poll(() => second.query()?.textContent, { timeout: 8000 }).toMatch(startOf(1))
  await expect.element(notice).toBeVisible()
  answer()
  await expect.element(second).toHaveTextContent(startOf(2))
  await expect.element(notice).not.toBeInTheDocument()
})

test('buildings are offered to whoever follows nobody', async () => {
  serve('colleagueslocationbyday', { buildings: [] })
  const week = await showWeek()
  await week.getByRole('button', { name: 'Show the list of buildings' }).click()
  const offered = browser.getByRole('dialog').getByRole('listitem')
  // The offer must not depend on colleagues, as the answer above names no buildings.
  await expect.poll(() => offered.elements().length).toBeGreaterThanOrEqual(10)
})

test('after a refusal, a refreshed week proposes a desk anew', async () => {
  serve('loadreservationoccurrences', [])
  // A refusal, unlike the 503 of the earlier tests, which leaves the outcome open.
  serve('Save6', 409)
  const week = await showWeek()
  await week.getByRole('button', { name: 'Next day' }).click()
  const book = week.getByRole('button', { name: 'Quick book' })
  await book.click()
  await browser.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click()
  // Closing the dialog doesn't bring the refused proposal back; only the refresh does.
  await expect.element(book).toHaveAttribute('aria-disabled', 'true')
  await week.getByRole('button', { name: /^Refresh/ }).click()
  await expect.element(book).toHaveAttribute('aria-disabled', 'false')
})
