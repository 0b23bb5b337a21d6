/*
 * Checks the calendar's grid, its movement between months and the limits on what can be chosen.
 * The first two tests mount the whole picker; the last mounts the month alone, to pass it bounds
 * and several chosen days directly.
 */
import { expect, test, vi } from 'vitest'
import { show } from '@/core/testing'
import { showPicker } from '@/forms/showPicker'
import { useIntlStore } from '@/session/intlStore'
import CalendarPicker from './CalendarPicker.vue'
import MonthCalendar from './MonthCalendar.vue'

test('shows six weeks from the person’s first weekday and marks days', async () => {
  const screen = await showPicker(CalendarPicker, {
    selectedDate: new Date(2021, 1, 10),
    highlightedDays: [new Date(2021, 1, 9), new Date(2021, 1, 10)],
  })
  expect(screen.getByRole('columnheader').first().element().textContent?.trim()).toBe('Mon')
  // One row of weekday names and six of days. February 2021 would fit into four weeks from Monday,
  // so the number of rows doesn't depend on the month.
  expect(screen.getByRole('row').elements()).toHaveLength(7)
  await expect.element(screen.getByText('February 2021')).toBeVisible()
})

test('the next month keeps the day in the tab order, and today is one press away', async () => {
  // Only `Date` is faked. Timers stay real, since waiting for the page to update depends on them.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2025, 4, 20, 12) })
  const screen = await showPicker(CalendarPicker, { selectedDate: new Date(2024, 11, 15) })
  const tabStop = () => screen.element().querySelector('[data-date][tabindex="0"]')

  await screen.getByRole('button', { name: 'Next month' }).click()
  // The 15th of December becomes the 15th of January, whose month is written as 0.
  await expect.poll(() => tabStop()?.getAttribute('data-date')).toBe('2025-0-15')
  await screen.getByRole('button', { name: 'Go to today' }).click()
  const today = screen.getByRole('gridcell', { name: '20' })
  await expect.element(today).toHaveFocus()
  await expect.element(today).toHaveAttribute('aria-current', 'date')
})

test('days beyond the bounds can be seen, but not chosen', async () => {
  const chosen: Date[] = []
  const shown = await show(MonthCalendar, {
    weekStartDayIndex: 1,
    strings: useIntlStore().strings,
    chosenDays: [new Date(2026, 5, 10), new Date(2026, 5, 11)],
    minDate: new Date(2026, 5, 10),
    maxDate: new Date(2026, 5, 20),
    selectedDate: new Date(2026, 5, 10),
    onClickDate: (date: Date) => chosen.push(date),
  })
  expect(shown.getByRole('gridcell', { selected: true }).elements()).toHaveLength(2)
  // `force` skips the wait for a cell to be enabled, which would never end for a day out of
  // bounds.
  for (const day of ['09', '20', '21'])
    await shown.getByRole('gridcell', { name: day, exact: true }).click({ force: true })
  // The last day allowed is itself within the bounds; the 9th and the 21st are reported to nobody.
  expect(chosen).toEqual([new Date(2026, 5, 20)])
})
