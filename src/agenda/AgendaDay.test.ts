import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { defineComponent, h, Suspense } from 'vue'
import { addDays } from '@/core/dates/calendar'
import { currentRouteName } from '@/core/navigation'
import { expectAccessible, serve, serveDemo, show } from '@/core/testing'
import { useUserStore } from '@/people/userStore'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useUserProfileStore } from '@/profile/userProfileStore'
import { useHeaderDateManagerStore } from '@/reservations/day/headerDateManagerStore'
import { useNewReservationStore } from '@/reservations/newReservationStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import ReservationPanels from '@/reservation-summary/ReservationPanels.vue'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import type { DemoOptions } from '../../demo/server'
import AgendaPage from './AgendaPage.vue'

/** A Wednesday morning of the demo organisation. */
const now = Date.parse('2026-12-09T10:25:00Z')

const SignedInPage = defineComponent({
  async setup() {
    await signInToDemo()
    await Promise.all([
      useUserStore().loadUsers(),
      useSettingsStore().initSettings(),
      useUserProfileStore().profile.validateProfile(),
    ])
    return () => [h(AgendaPage), h(ReservationPanels), h(ModalRoot)]
  },
})

const empty = { render: () => null }
const routes = [{ path: '/book', name: 'authenticated.book', component: empty }]

const region = (title: string) =>
  page.getByRole('heading', { name: title, level: 2 }).first().element()
    .parentElement as HTMLElement
const card = (name: string) => page.getByRole('article', { name }).first()

async function showAgenda(time = now, demo?: DemoOptions) {
  vi.useFakeTimers({ now: time, toFake: ['Date'] })
  await serveDemo(demo)
  serve('chat/hooks', { chats: [] })
  const suspense = { render: () => h(Suspense, null, { default: () => h(SignedInPage) }) }
  await show(suspense, {}, {}, routes)
  await expect.element(card('Service design critique')).toBeVisible()
}

const namesIn = (title: string) =>
  [...region(title).querySelectorAll('h3')].map((heading) => heading.textContent.trim())

test.each([
  ['just after midnight', '2026-12-07T00:10'],
  ['before work', '2026-12-08T05:20'],
  ['as work begins', '2026-12-09T08:05'],
  ['in the evening', '2026-12-10T19:00'],
  ['just before midnight', '2026-12-11T23:50'],
  ['on a Saturday', '2026-12-12T13:20'],
  ['on a Sunday night', '2026-12-13T22:20'],
])('the demo opens with the running card %s', async (_, time) => {
  await showAgenda(new Date(time).getTime(), { flexibleHours: true })
  const first = page.getByRole('article').first()
  await expect.element(first).toHaveTextContent(/^Now – .*Service design critique/)
  // It follows the page's heading without a level between them.
  await expect.element(first.getByRole('heading', { level: 2 })).toBeVisible()
})

test('of meetings that run together, the one that began first has the large card', async () => {
  await showAgenda(Date.parse('2026-12-09T09:20:00Z'))
  await expect.poll(() => namesIn('Also on now')).toEqual(['Morning stand-up'])
})

test('what began before the working day stands first, as out of hours', async () => {
  await showAgenda(Date.parse('2026-12-09T08:05:00Z'))
  await expect.poll(() => namesIn('Out of hours')).toEqual(['Service design critique'])
})

test('the day shows what runs, what else goes on and what comes next', async () => {
  await showAgenda()
  await expect.poll(() => namesIn('For today')).toContain('Desk 4.112')
  await expect.poll(() => namesIn('Out of hours')).toEqual(['Evening tour for the neighbours'])
  await expect
    .poll(() => namesIn('Upcoming'))
    .toEqual([
      'Quarterly budget review',
      expect.stringContaining('Accessibility walkthrough'),
      'One-to-one',
    ])
  await expect.element(card('Service design critique').getByText('Now – 11:00')).toBeVisible()
  await expect.element(page.getByText('and 2 other locations')).toBeVisible()

  const history = page.getByRole('button', { name: 'History' })
  await history.click()
  await expect.element(page.getByRole('button', { name: /09:15.*Morning stand-up/ })).toBeVisible()
  await expectAccessible(page.getByRole('main'))
  await history.click()
  await expect.element(page.getByText('Morning stand-up')).not.toBeInTheDocument()
})

test('after work, what runs doesn’t wait for what can be booked', async () => {
  await showAgenda()
  await useSettingsStore().updateUserSettings({ endOfDay: '09:30:00' })
  const shortcuts = page.getByRole('heading', { name: 'Other things you can do' })
  await expect.element(shortcuts).toBeVisible()
  const order = card('Service design critique')
    .element()
    .compareDocumentPosition(shortcuts.element())
  expect(order).toBe(Node.DOCUMENT_POSITION_FOLLOWING)
  await expect.element(page.getByText('Now – 11:00')).not.toBeInTheDocument()
})

test('free time can be filled with a booking of just that time', async () => {
  await showAgenda()
  await expect.element(page.getByText('1 h 45 min')).toBeVisible()
  await page.getByRole('button', { name: 'Fill time with' }).nth(1).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Meeting rooms' }).click()
  await expect.poll(currentRouteName).toBe('authenticated.book')
  const { timeSlot } = useNewReservationStore().bookingFormContext
  const ends = [timeSlot?.startTime, timeSlot?.endTime].map((date) => date?.toISOString())
  expect(ends).toEqual(['2026-12-09T12:15:00.000Z', '2026-12-09T14:00:00.000Z'])
})

test('a card offers what to do now, and its panels are about its reservation', async () => {
  await showAgenda()
  const review = card('Quarterly budget review')
  const requests = serve('AcceptInvitation', 503)
  // The rest of the day renders after the running card.
  await expect.element(review).toBeInTheDocument()
  review.element().scrollIntoView()
  await review.getByRole('button', { name: 'Accept' }).click()
  await expect.poll(() => requests.length).toBe(1)

  const running = card('Service design critique')
  await running.getByRole('button', { name: 'Notes' }).click()
  await expect
    .element(page.getByText('Bring one screen that you are not sure about.'))
    .toBeVisible()
  await userEvent.keyboard('{Escape}')
  await running.getByRole('button', { name: 'Design guild' }).click()
  await expect.element(page.getByRole('dialog').getByText('Tomasz Adeyemi')).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await review.getByRole('button', { name: 'Quarterly budget review' }).click()
  await expect.element(page.getByRole('dialog')).toHaveTextContent('Quarterly budget review')
})

test('the way from place to place is told to those who want it, where it says more than the address', async () => {
  await showAgenda()
  const line = card('Service design critique').getByText(/^(Go to|Stay (in|on)) /)
  await expect.element(line).not.toBeInTheDocument()
  const { profile, KEYS } = useUserProfileStore()
  await profile.setKey(KEYS.mobileShowDirectionsBetweenRes, true)
  await expect.element(line).toBeVisible()
  await expect.element(card('Quarterly budget review')).toHaveTextContent('Go to Floor 2')
  await expect.element(card('Desk 4.112')).not.toHaveTextContent(/Go to|Stay/)
  await expectAccessible(card('Service design critique'))
})

test('the first place of the day has its address, and no way that repeats it', async () => {
  await showAgenda(Date.parse('2026-12-12T08:50:00Z'))
  const { profile, KEYS } = useUserProfileStore()
  await profile.setKey(KEYS.mobileShowDirectionsBetweenRes, true)
  await expect.element(card('Quarterly budget review')).toHaveTextContent('Go to Floor 2')
  await expect.element(card('Service design critique')).not.toHaveTextContent(/Go to|Stay/)
})

test('a day that is over shows what it held', async () => {
  await showAgenda()
  useHeaderDateManagerStore().setDate(addDays(new Date(now), -1))
  const history = page.getByRole('button', { name: 'History' })
  await expect.element(history).toHaveAttribute('aria-expanded', 'true')
  await expect.element(page.getByRole('group', { name: 'Earlier reservations' })).toBeVisible()
  await history.click()
  await expect.element(history).toHaveAttribute('aria-expanded', 'false')
})

test('what runs stays at hand on other days', async () => {
  await showAgenda()
  const bar = page.getByRole('complementary')
  await expect.element(bar).not.toBeInTheDocument()
  useHeaderDateManagerStore().setDate(addDays(new Date(now), 1))
  await expect.element(bar.getByText('Now – 11:00')).toBeVisible()
  await expect.element(bar.getByRole('button', { name: 'Service design critique' })).toBeVisible()
})
