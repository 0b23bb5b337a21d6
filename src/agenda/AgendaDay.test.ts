import { beforeEach, expect, test, vi } from 'vitest'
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
import AgendaPage from './AgendaPage.vue'

/** A Wednesday morning of the demo organisation, which has something in every section. */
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

beforeEach(async () => {
  vi.useFakeTimers({ now, toFake: ['Date'] })
  await serveDemo()
  serve('chat/hooks', { chats: [] })
  const suspense = { render: () => h(Suspense, null, { default: () => h(SignedInPage) }) }
  await show(suspense, {}, {}, routes)
  await expect.element(card('Service design critique')).toBeVisible()
})

test('the day shows what runs, what else goes on and what comes next', async () => {
  const namesIn = (title: string) =>
    [...region(title).querySelectorAll('h3')].map((heading) => heading.textContent.trim())
  await expect.poll(() => namesIn('Ongoing')).toContain('Desk 4.112')
  await expect.poll(() => namesIn('Out of hours')).toEqual(['Exhibition build'])
  await expect.poll(() => namesIn('Also on now')).toEqual(['Website drop-in'])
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
  await expect.element(page.getByText('1 h 45 min')).toBeVisible()
  await page.getByRole('button', { name: 'Fill time with' }).nth(1).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Meeting rooms' }).click()
  await expect.poll(currentRouteName).toBe('authenticated.book')
  const { timeSlot } = useNewReservationStore().bookingFormContext
  const ends = [timeSlot?.startTime, timeSlot?.endTime].map((date) => date?.toISOString())
  expect(ends).toEqual(['2026-12-09T12:15:00.000Z', '2026-12-09T14:00:00.000Z'])
})

test('a card offers what to do now, and its panels are about its reservation', async () => {
  const review = card('Quarterly budget review')
  const requests = serve('AcceptInvitation', 503)
  // The rest of the day follows what runs now.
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

test('the way from place to place is told where the organisation wants it', async () => {
  const line = card('Service design critique').getByText(/^(Go to|Stay (in|on)) /)
  await expect.element(line).not.toBeInTheDocument()
  const { profile, KEYS } = useUserProfileStore()
  await profile.setKey(KEYS.mobileShowDirectionsBetweenRes, true)
  await expect.element(line).toBeVisible()
})

test('a day that is over shows what it held', async () => {
  useHeaderDateManagerStore().setDate(addDays(new Date(now), -1))
  const history = page.getByRole('button', { name: 'History' })
  await expect.element(history).toHaveAttribute('aria-expanded', 'true')
  await expect.element(page.getByRole('group', { name: 'Earlier reservations' })).toBeVisible()
  await history.click()
  await expect.element(history).toHaveAttribute('aria-expanded', 'false')
})

test('what runs stays at hand on other days', async () => {
  const bar = page.getByRole('complementary')
  await expect.element(bar).not.toBeInTheDocument()
  useHeaderDateManagerStore().setDate(addDays(new Date(now), 1))
  await expect.element(bar.getByText('Now – 11:00')).toBeVisible()
  await expect.element(bar.getByRole('button', { name: 'Exhibition build' })).toBeVisible()
})
