/*
 * Works the date picker in a browser as a person would, by mouse and by keyboard. Each test opens
 * the calendar from its button, then checks what is shown or focused and what `onDateConfirm`
 * receives.
 */
import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { show } from '@/core/testing'
import DatePicker from './DatePicker.vue'

test('a pick waits for Confirm, and days of UTC stay the same day', async () => {
  const onDateConfirm = vi.fn()
  const screen = await show(DatePicker, {
    selectedDate: new Date(Date.UTC(2025, 4, 6)),
    useUTC: true,
    isDropdown: true,
    langFnChangeDate: () => 'Day',
    onDateConfirm,
  })
  const button = screen.getByRole('button', { name: 'Day' })
  // The given date is midnight in UTC, which is still 5 May in zones west of it. The label has to
  // read the UTC day.
  await expect.element(button).toHaveTextContent('May 6 2025')

  await button.click()
  await expect.element(screen.getByRole('gridcell', { selected: true })).toHaveTextContent('06')
  const confirm = screen.getByRole('button', { name: 'Confirm' })
  // The day already selected is no new choice, so there is nothing to confirm until another day is
  // picked.
  await expect.element(confirm).toBeDisabled()
  await screen.getByRole('gridcell', { name: '07' }).click()
  expect(onDateConfirm).not.toHaveBeenCalled()
  await confirm.click()
  // The picked day is reported as midnight in UTC again, not as local midnight.
  expect(onDateConfirm).toHaveBeenCalledExactlyOnceWith(new Date(Date.UTC(2025, 4, 7)))
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument()
})

test('a press beside the open calendar closes it, also one on its button', async () => {
  const screen = await show(DatePicker, { isDropdown: true })
  const button = screen.getByRole('button')
  await button.click()
  await expect.element(screen.getByRole('dialog')).toBeVisible()
  // The open calendar brings buttons of its own, so the locator now needs `first()` to mean the
  // one that opened it.
  await button.first().click()
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument()
  await button.click()
  // The position has to lie outside the calendar, or the press wouldn't count as one beside it.
  await userEvent.click(document.body, { position: { x: 380, y: 800 } })
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument()
})

test('the keyboard walks through days, months and years', async () => {
  const onDateConfirm = vi.fn()
  const screen = await show(DatePicker, {
    selectedDate: new Date(2025, 4, 31),
    isDropdown: true,
    confirmOnClick: true,
    onDateConfirm,
  })
  // Months in `data-date` count from 0, so "2025-4-31" is 31 May.
  const focused = () => document.activeElement?.getAttribute('data-date')
  await screen.getByRole('button').click()
  await expect.poll(focused).toBe('2025-4-31')

  // Each step starts where the one before ended, so their order matters. Home goes to Monday 26
  // May, and eight weeks down from there is 21 July. The last step goes from 31 May 2026 to 30
  // June, since June has no 31st.
  for (const [keys, day] of [
    ['{ArrowRight}', '2025-5-01'],
    ['{Home}', '2025-4-26'],
    ['{ArrowDown>8/}', '2025-6-21'],
    ['{PageUp}', '2025-5-21'],
    ['{Shift>}{PageDown}{/Shift}', '2026-5-21'],
    ['{ArrowUp>3/}', '2026-4-31'],
    ['{PageDown}', '2026-5-30'],
  ] as const) {
    await userEvent.keyboard(keys)
    await expect.poll(focused, { message: keys }).toBe(day)
  }
  await expect.element(screen.getByText('June 2026')).toBeVisible()
  // With `confirmOnClick`, Enter on the focused day reports it at once, without a press on
  // Confirm.
  await userEvent.keyboard('{Enter}')
  expect(onDateConfirm).toHaveBeenCalledExactlyOnceWith(new Date(2026, 5, 30))
})
