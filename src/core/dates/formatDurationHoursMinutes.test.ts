import { expect, test } from 'vitest'
import { formatDurationHoursMinutes } from './formatDurationHoursMinutes'

test.each([
  [59, ''],
  [5 * 60, '05m'],
  [59 * 60 + 59, '59m'],
  [60 * 60, '01h'],
  [61 * 60, '01h 01m'],
  [100 * 60 * 60, '100h'],
  [-90 * 60, ''],
])('%i seconds are %j', (seconds, text) => {
  const start = new Date(2026, 5, 9, 10)
  expect(formatDurationHoursMinutes(start, new Date(+start + seconds * 1000))).toBe(text)
})
