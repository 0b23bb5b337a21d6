/*
 * Checks the keyboard steps and the month count on days where simple arithmetic goes wrong. Days
 * are written as keys, with months from 0.
 */
import { expect, test } from 'vitest'
import { dayAfterKey } from './dayAfterKey'
import { dateOfDayKey, dayKey, monthsBetween } from './dayKey'

// Some steps cross a change of the clocks, such as 26 October 2025 in Europe, where adding 24
// hours would stay on the same day.
test.each([
  ['2025-4-31', 'ArrowRight', '2025-5-01'],
  ['2025-2-31', 'ArrowLeft', '2025-2-30'],
  ['2025-9-26', 'ArrowRight', '2025-9-27'],
  ['2025-4-12', 'ArrowUp', '2025-4-05'],
  ['2025-10-01', 'ArrowDown', '2025-10-08'],
  ['2025-5-01', 'Home', '2025-4-26'],
  ['2025-5-30', 'End', '2025-6-06'],
  ['2025-0-31', 'PageDown', '2025-1-28'],
  ['2025-0-15', 'PageUp', '2024-11-15'],
  ['2024-1-29', 'Shift+PageUp', '2023-1-28'],
  ['2025-4-12', 'Enter', undefined],
])('from %s, %s leads to %s', (from, keys, expected) => {
  const key = keys.replace('Shift+', '')
  const day = dayAfterKey(dateOfDayKey(from), { key, shiftKey: keys !== key }, 1)
  expect(day && dayKey(day)).toBe(expected)
})

test('months are counted across year ends', () => {
  expect(monthsBetween(new Date(2024, 11, 31), new Date(2025, 0, 1))).toBe(1)
  // Only months count, not days: 2 years back is -24, and from February to December is +10.
  expect(monthsBetween(new Date(2025, 1, 1), new Date(2023, 11, 31))).toBe(-14)
})
