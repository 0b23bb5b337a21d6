import { afterEach, expect, test, vi } from 'vitest'
import {
  formatTime,
  getDateFormatLocale,
  ldmlToIntlOptions,
  setDateFormatLocale,
} from './formatTime'

afterEach(() => {
  setDateFormatLocale('en-US')
  vi.restoreAllMocks()
})

test.each([
  ['dd.MM.yyyy', { day: '2-digit', month: '2-digit', year: 'numeric' }],
  [
    "EEEE, d MMMM yy 'at day''s end'",
    { weekday: 'long', day: 'numeric', month: 'long', year: '2-digit' },
  ],
  ['h:mm a', { hourCycle: 'h12', hour: 'numeric', minute: '2-digit' }],
  ["HH 'h'", { hourCycle: 'h23', hour: '2-digit' }],
  ['EEEEE MMM do', { weekday: 'short', month: 'short', day: '2-digit' }],
])('reads the pattern %s', (pattern, options) => {
  expect(ldmlToIntlOptions(pattern)).toEqual(options)
})

test('shows the time of the zone in the order of the locale', () => {
  const midnight = new Date('2024-03-01T23:00:00Z')
  expect(formatTime(midnight, 'HH:mm', 'Europe/Berlin')).toBe('00:00')
  expect(formatTime(midnight, 'yyyy-MM-dd', 'UTC', 'en-GB')).toBe('01/03/2024')
  expect(formatTime(midnight, 'h:mm a', 'UTC', 'de')).toMatch(/^11:00\sPM$/)
  expect(formatTime(null, 'HH:mm')).toBe('')
})

test('an impossible locale is refused with a warning', () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  setDateFormatLocale('de')
  setDateFormatLocale('not a locale')
  expect(getDateFormatLocale()).toBe('de')
  expect(warn).toHaveBeenCalledOnce()
})
