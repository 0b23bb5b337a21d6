/*
 * Presses day chips, by mouse and by key, and checks the complete list of chosen keys that is
 * reported.
 */
import { expect, test, vi } from 'vitest'
import { userEvent } from 'vitest/browser'
import { show } from '@/core/testing'
import DayChips from './DayChips.vue'

/**
 * The keys are powers of two: Sun 1, Mon 2, Tue 4, Wed 8.
 */
const source = ['Sun', 'Mon', 'Tue', 'Wed'].map((Value, day) => ({ Key: 2 ** day, Value }))

// The string '2' counts as the key 2. Taking away Wed would leave nothing chosen, so it isn't
// reported.
test.for([
  { value: ['2', 8], day: 'Sun', reported: [[1, 2, 8]] },
  { value: ['2', 8], day: 'Mon', reported: [[8]] },
  { value: [8], day: 'Wed', reported: [] },
  { value: undefined, day: 'Tue', reported: [[4]] },
])('$day pressed with $value chosen', async ({ value, day, reported }) => {
  const onSelectDay = vi.fn()
  const shown = await show(DayChips, { source, value, onSelectDay, requireAtLeastOne: true })
  await shown.getByRole('option', { name: day }).click()
  expect(onSelectDay.mock.calls.flat()).toEqual(reported)
})

test('the arrows only move, Space and Enter choose', async () => {
  const onSelectDay = vi.fn()
  const shown = await show(DayChips, { source, value: [2], onSelectDay, label: 'Days' })
  ;(shown.getByRole('listbox').element() as HTMLElement).focus()
  // The first arrow lands on the chosen Mon, the second on Tue.
  await userEvent.keyboard('{ArrowRight}{ArrowRight}')
  await expect.element(shown.getByRole('option', { name: 'Tue' })).toHaveFocus()
  expect(onSelectDay).not.toHaveBeenCalled()
  await userEvent.keyboard(' {Enter}')
  // Both report [2, 4], since the value passed in stays [2].
  expect(onSelectDay.mock.calls).toEqual([[[2, 4]], [[2, 4]]])
})
