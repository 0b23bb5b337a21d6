import { afterEach, expect, test } from 'vitest'
import { formatDate, timezoneShortName } from './formatDate'
import { setDateFormatLocale } from './formatTime'

afterEach(() => setDateFormatLocale('en-US'))

test('a date by pattern, zone and locale; anything else is empty', () => {
  const date = new Date('2025-05-06T23:30:00Z')
  expect(formatDate(date, { pattern: 'EEE d MMM', timezone: 'Asia/Tokyo' })).toBe('Wed, May 7')
  expect(formatDate(date, { pattern: 'd MMMM', timezone: 'UTC', locale: 'de' })).toBe('6. Mai')
  expect(formatDate(date, { locale: 'de' })).toBe(date.toLocaleDateString())
  expect(formatDate(null, { pattern: 'd' })).toBe('')
  expect(formatDate(new Date('never'), { pattern: 'd' })).toBe('')
})

test('a short name belongs to the zone, the moment and the language', () => {
  expect(timezoneShortName(new Date('2025-07-01T12:00Z'), 'America/New_York')).toBe('EDT')
  expect(timezoneShortName(new Date('2025-01-01T12:00Z'), 'America/New_York')).toBe('EST')
  expect(timezoneShortName()).toBe('UTC')
  setDateFormatLocale('en-GB')
  expect(timezoneShortName(new Date('2025-07-01T12:00Z'), 'Europe/London')).toBe('BST')
})
