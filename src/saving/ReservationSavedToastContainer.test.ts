import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { ATTENDEE_LOCATION } from '@/core/codes'
import { TOAST_TYPES } from '@/ui/toasts/toastTypes'
import { provideHost } from '@/core/host'
import { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { serve, serveDemo, show } from '@/core/testing'
import { useUserStore } from '@/people/userStore'
import { useSettingsStore } from '@/organisation/settingsStore'
import {
  LOCATIONS_SLIDE_UP,
  useReservationPanelsStore,
} from '@/reservation-actions/reservationPanelsStore'
import ReservationPanels from '@/reservation-summary/ReservationPanels.vue'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import { useSlideUpNavigatorStore } from '@/ui/panels/slideUpNavigatorStore'
import ReservationSavedToastContainer from './ReservationSavedToastContainer.vue'

const soon = (hours: number) => new Date(Date.now() + hours * 3_600_000).toISOString()
const saved = {
  id: '7',
  subject: 'Fire drill',
  startdate: soon(2),
  enddate: soon(3),
  occurrencedate: soon(2),
  locations: [105, 110],
  attendees: [
    { userid: 2, attendeetype: 1 },
    {
      userid: 1,
      attendeetype: 2,
      responsetype: 1,
      physicallocation: ATTENDEE_LOCATION.PHYSICAL,
      locationid: 0,
    },
  ],
}

async function showToast() {
  const toastData = {
    params: { id: 1, type: TOAST_TYPES.RESERVATION_SAVED, message: '', reservationId: '7' },
    dismissMessage: vi.fn(),
    onHover: vi.fn(),
  }
  const shown = await show(
    {
      render: () => [
        h(ReservationSavedToastContainer, { toastData }),
        h(ReservationPanels),
        h(ModalRoot),
      ],
    },
    {},
    {},
    [
      {
        path: '/:reservationid/:occurrencedate',
        name: 'authenticated.reservation-summary',
        component: ModalRoot,
      },
    ],
  )
  await signInToDemo()
  provideHost({ settings: useSettingsStore })
  await Promise.all([useUserStore().loadUsers(), useSettingsStore().initSettings()])
  return { shown, toastData }
}

beforeEach(() => serveDemo())

test('the summary takes the place of the toast, unless it opens in a tab of its own', async () => {
  serve('loadreservationoccurrence', saved)
  const { shown, toastData } = await showToast()
  const link = shown.getByRole('link')
  await expect.element(link).toBeVisible()
  window.addEventListener('click', (event) => event.preventDefault(), { once: true })
  const init = { bubbles: true, cancelable: true }
  link.element().dispatchEvent(new MouseEvent('click', { ...init, ctrlKey: true }))
  expect(toastData.dismissMessage).not.toHaveBeenCalled()
  link.element().dispatchEvent(new MouseEvent('click', init))
  expect(toastData.dismissMessage).toHaveBeenCalledTimes(1)
})

test('the toast asks where one attends, and stays until that is said', async () => {
  serve('loadreservationoccurrence', saved)
  const answers = serve('setreservationattendance', {})
  const { shown, toastData } = await showToast()
  // Somebody has looked at the places of another reservation before.
  const former = new ReservationOccurrence({ id: '6', subject: 'Stand-up', locations: [105, 110] })
  useReservationPanelsStore().open(LOCATIONS_SLIDE_UP, former)
  useSlideUpNavigatorStore().popAll()
  await shown.getByRole('button', { name: 'Attendance' }).click()
  expect(toastData.onHover).toHaveBeenLastCalledWith(true)
  expect(toastData.dismissMessage).not.toHaveBeenCalled()

  await page.getByRole('checkbox', { name: 'remotely' }).click()
  expect(page.getByRole('dialog').elements()).toHaveLength(1)
  await expect.element(page.getByRole('checkbox', { name: 'remotely' })).toBeChecked()
  expect(answers.map(({ body }) => body)).toMatchObject([
    { reservationid: '7', userid: 1, physicallocation: 2, locationid: 0 },
  ])

  await page.getByRole('dialog').getByRole('button', { name: 'Close', exact: true }).click()
  await expect.element(shown.getByText('Fire drill')).toBeVisible()
  expect(toastData.onHover).toHaveBeenLastCalledWith(false)
})

test('a reservation that can’t be loaded is saved all the same', async () => {
  serve('loadreservationoccurrence', 503)
  const { shown, toastData } = await showToast()
  await expect.element(shown.getByText('Reservation saved')).toBeVisible()
  await shown.getByRole('button', { name: 'Close' }).click()
  expect(toastData.dismissMessage).toHaveBeenCalled()
})
