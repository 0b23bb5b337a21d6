import { expect, test } from 'vitest'
import { formatDurationHoursMinutes } from './formatDurationHoursMinutes'
import { getDateFormatLocale, setDateFormatLocale } from './formatTime'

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

test.each([
  ['de', '01h 15m'],
  ['ar', '01\u00a0س 15\u00a0د'],
])('in %s a length is written as %j', (language, text) => {
  const former = getDateFormatLocale()
  setDateFormatLocale(language)
  const start = new Date(2026, 5, 9, 10)
  expect(formatDurationHoursMinutes(start, new Date(+start + 75 * 60_000))).toBe(text)
  setDateFormatLocale(former)
})
