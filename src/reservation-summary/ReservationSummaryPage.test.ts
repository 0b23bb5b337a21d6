import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { defineComponent, h, ref, Suspense } from 'vue'
import { ATTENDEE_TYPE } from '@/core/codes'
import { provideHost } from '@/core/host'
import { currentRouteName, go } from '@/core/navigation'
import { serve, serveDemo, show } from '@/core/testing'
import { useUserStore } from '@/people/userStore'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useReservationSummaryStore } from '@/reservation-actions/reservationSummaryStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import { useGuiStore } from '@/ui/guiStore'
import { useToastStore } from '@/ui/toasts/toastStore'
import ReservationSummaryPage from './ReservationSummaryPage.vue'

const DATE = '2026-06-10T09:00:00.000Z'
const READ = 'loadreservationoccurrence'

const isOpen = ref(true)

async function openPage(occurrencedate = DATE) {
  const SignedIn = defineComponent({
    async setup() {
      useGuiStore().isMobile = false
      await signInToDemo()
      await Promise.all([useUserStore().loadUsers(), useSettingsStore().initSettings()])
      return () => isOpen.value && h(ReservationSummaryPage, { reservationid: '7', occurrencedate })
    },
  })
  await show({ render: () => h(Suspense, null, { default: () => h(SignedIn) }) }, {}, {}, [
    { path: '/agenda', name: 'authenticated.agenda', component: { render: () => null } },
    { path: '/people', name: 'people', component: { render: () => null } },
  ])
}

const messages = () => useToastStore().toastsList.map(({ message }) => message)

beforeEach(async () => {
  isOpen.value = true
  await serveDemo()
  serve('Pull', 503)
})

test.each([
  ['names no date', 'not-a-date', {}, []],
  ['names nothing that exists', DATE, null, ['This reservation doesn’t exist any more.']],
  [
    'may not be followed',
    DATE,
    () => Response.json({ ErrorMessage: 'This reservation is private.' }, { status: 403 }),
    ['This reservation is private.'],
  ],
])('a link that %s leads to the day', async (_, date, answer, said) => {
  serve(READ, answer)
  await openPage(date)
  await expect.poll(currentRouteName).toBe('authenticated.agenda')
  expect(messages()).toEqual(said)
})

test('whoever has left before the link fails stays where they are', async () => {
  let fail = () => {}
  const asked = serve(READ, () => new Promise((resolve) => (fail = () => resolve(500))))
  await openPage()
  await expect.poll(() => asked.length).toBe(1)
  isOpen.value = false
  await go('/people')
  fail()
  await new Promise((wait) => setTimeout(wait, 100))
  expect(currentRouteName()).toBe('people')
  expect(messages()).toEqual([])
})

test('the page goes with the reservation that is deleted there', async () => {
  const resetPath = vi.fn()
  const hour = 3_600_000
  const [startdate, enddate] = [1, 2].map((hours) =>
    new Date(Date.now() + hours * hour).toISOString(),
  )
  serve(READ, {
    id: '7',
    subject: 'Budget',
    startdate,
    enddate,
    occurrencedate: startdate,
    attendees: [{ userid: 1, attendeetype: ATTENDEE_TYPE.HOST }],
  })
  serve('GetOccurrenceHtmlSummary', { metaData: { htmloutput: 'All about it' } })
  serve('svc/Delete', {})
  await openPage()
  provideHost({ app: () => ({ resetPath }) as never })
  await expect.element(page.getByText('All about it')).toBeVisible()
  await page.getByRole('button', { name: 'Delete' }).click()
  await expect.poll(() => useReservationSummaryStore().question).toBeTruthy()
  useReservationSummaryStore().confirm()
  await expect.poll(() => useReservationSummaryStore().isRunningRules).toBe(true)
  expect(resetPath).not.toHaveBeenCalled()
  useReservationSummaryStore().rulesSuccess()
  await expect.poll(() => resetPath.mock.calls.length).toBe(1)
})
