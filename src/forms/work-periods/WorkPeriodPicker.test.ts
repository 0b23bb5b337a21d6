/*
 * Exercises the work period picker at a pretended time, from choosing periods, days and zones to
 * what it reports. Each test sets the clock before mounting, because what can still be booked
 * today depends on it. showPeriods then renders the picker together with the modal root, and the
 * confirm handler receives the chosen periods, start, end and zone.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h } from 'vue'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import { useSlideUpNavigatorStore } from '@/ui/panels/slideUpNavigatorStore'
import { LONDON, NEW_YORK } from '../samplePickerServices'
import { showPicker } from '../showPicker'
import WorkPeriodPicker from './WorkPeriodPicker.vue'

/**
 * Times are minutes from midnight: Morning is 08:00 to 12:00 and Afternoon 13:00 to 17:00, with an
 * hour between them.
 */
const workperiods = [
  { id: 1, name: 'Morning', startsat: 480, endsat: 720, preselect: false },
  { id: 2, name: 'Afternoon', startsat: 780, endsat: 1020, preselect: false },
]

/** Wednesday 7 May 2025, at an hour of the clock in New York. */
function pretendNow(hourInNewYork: number) {
  // New York is four hours behind UTC in May, so hour 13 becomes 17:00 UTC. Only Date is faked, so
  // timers still run and the polling expectations work.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2025, 4, 7, hourInNewYork + 4) })
}

function showPeriods(
  day: number,
  from: number,
  to: number,
  timezone: string,
  onConfirm = vi.fn(),
  isHeader = true,
) {
  // The dates are built from local clock parts and the zone travels beside them, so the tests
  // expect the same parts back whatever zone they run in.
  const data = {
    currentForm: { workperiods },
    startDate: new Date(2025, 4, day, from),
    endDate: new Date(2025, 4, day, to),
    utcstartdate: null,
    utcenddate: null,
    timezone,
  }
  const activeTimezones = [LONDON, NEW_YORK]
  const onCloseOrBack = () => useSlideUpNavigatorStore().pop()
  const props = { data, isHeader, activeTimezones, onConfirm, onCloseOrBack }
  return showPicker(() => [h(WorkPeriodPicker, props), h(ModalRoot)])
}

// At 13:00 in New York Morning is over, so Afternoon alone makes up all day.
test('all day today is what is left of it on the reservation’s clock, tomorrow the whole day', async () => {
  pretendNow(13)
  const onConfirm = vi.fn()
  const screen = await showPeriods(7, 13, 17, NEW_YORK, onConfirm)
  const allDay = screen.getByRole('checkbox', { name: 'All day' })
  await expect.element(screen.getByRole('checkbox', { name: 'Morning' })).toBeDisabled()
  await expect.element(screen.getByRole('checkbox', { name: 'Afternoon' })).toBeChecked()
  await expect.element(allDay).toBeChecked()

  await screen.getByRole('option', { name: 'Thursday 08' }).click()
  // "All day" carries over to Thursday, where both periods are still ahead, so the slot grows to
  // 08:00 to 17:00.
  await expect.element(screen.getByRole('checkbox', { name: 'Morning' })).toBeChecked()
  await screen.getByRole('button', { name: 'Confirm' }).click()
  const slot = [new Date(2025, 4, 8, 8), new Date(2025, 4, 8, 17), NEW_YORK]
  expect(onConfirm).toHaveBeenCalledExactlyOnceWith(workperiods, ...slot)
})

test('a time between the periods can be fixed', async () => {
  pretendNow(9)
  const onConfirm = vi.fn()
  // 09:00 to 11:00 lies within Morning but matches neither of its ends, so Confirm stays disabled
  // until Fix widens it to 08:00 to 12:00.
  const screen = await showPeriods(8, 9, 11, NEW_YORK, onConfirm)
  await expect.element(screen.getByText('Recommended')).toBeVisible()
  await expect.element(screen.getByRole('button', { name: 'Confirm' })).toBeDisabled()
  await screen.getByRole('button', { name: 'Fix' }).click()
  await expect.element(screen.getByRole('checkbox', { name: 'Morning' })).toBeChecked()
  await screen.getByRole('button', { name: 'Confirm' }).click()
  const slot = [new Date(2025, 4, 8, 8), new Date(2025, 4, 8, 12), NEW_YORK]
  expect(onConfirm).toHaveBeenCalledExactlyOnceWith([workperiods[0]], ...slot)
})

test('another zone keeps the clock and moves the moment', async () => {
  pretendNow(9)
  const onConfirm = vi.fn()
  const screen = await showPeriods(8, 8, 12, NEW_YORK, onConfirm)
  await screen.getByRole('button', { name: /^Time zone, / }).click()
  await page.getByRole('option', { name: /London/ }).click()
  await screen.getByRole('button', { name: 'Time zone GMT' }).click()
  await expect.element(screen.getByText('08:00 – 12:00').last()).toBeVisible()
  // London is five hours ahead of New York in May, so 08:00 to 12:00 there is 03:00 to 07:00 in
  // New York.
  await expect.element(screen.getByText('03:00 – 07:00')).toBeVisible()
})

test('a day of another week comes from the calendar', async () => {
  pretendNow(9)
  const screen = await showPeriods(8, 8, 12, NEW_YORK)
  await screen.getByRole('button', { name: /May 0?8/ }).click()
  // The calendar is looked up on the whole page, not within the picker's own screen.
  await page.getByRole('gridcell', { name: '20' }).click()
  await expect.element(screen.getByRole('option', { name: 'Tuesday 20' })).toBeVisible()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
})

test('inside a page each choice is reported at once', async () => {
  pretendNow(9)
  const onConfirm = vi.fn()
  const screen = await showPeriods(8, 8, 12, NEW_YORK, onConfirm, false)
  await screen.getByRole('checkbox', { name: 'All day' }).click()
  const slot = (day: number) => [new Date(2025, 4, day, 8), new Date(2025, 4, day, 17), NEW_YORK]
  // With isHeader false the tap itself reports, with no Confirm in between.
  expect(onConfirm).toHaveBeenCalledExactlyOnceWith(workperiods, ...slot(8))

  await screen.getByRole('button', { name: /Start date/ }).click()
  await page.getByRole('gridcell', { name: '20' }).click()
  expect(onConfirm).toHaveBeenCalledTimes(2)
  // The new day keeps the all-day choice, so only the date differs from the first report.
  expect(onConfirm).toHaveBeenLastCalledWith(workperiods, ...slot(20))
})
