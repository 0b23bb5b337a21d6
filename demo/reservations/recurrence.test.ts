/*
 * Checks which days a recurrence yields and how it reads as a sentence. Each table row overrides a
 * few fields of `once`, and the resulting dates are joined into one string for comparison.
 */
import { expect, test } from 'vitest'
import { daysOf, describeRecurrence, once } from './recurrence'

/** Each series starts on Monday 1 June 2026. The expected dates are MM-DD. */
test.each([
  ['every third day', { recurrencetype: 1, frequency: 3 }, '06-01 06-04 06-07 06-10'],
  ['every weekday', { recurrencetype: 1, pattern: 2 }, '06-01 06-02 06-03 06-04'],
  [
    'every second week, where the week begins on Monday',
    { recurrencetype: 2, frequency: 2, repeaton: 0b0000011 },
    '06-01 06-07 06-15 06-21',
  ],
  ['the 31st', { recurrencetype: 3, day: 31 }, '06-30 07-31 08-31 09-30'],
  [
    'the last Sunday, as the monthly form counts it',
    { recurrencetype: 3, pattern: 2, week: 5, weekday: 0 },
    '06-28 07-26 08-30 09-27',
  ],
  [
    'the last day of every second month',
    { recurrencetype: 3, pattern: 2, week: 5, weekday: 8, frequency: 2 },
    '06-30 08-31 10-31 12-31',
  ],
  [
    'the second Sunday of March, as the yearly form counts it',
    { recurrencetype: 4, pattern: 2, week: 2, weekday: 7, month: 3 },
    '03-14 03-12 03-11 03-10',
  ],
])('%s', (_, pattern, expected) => {
  // The range ends the series after four matches, which is why each row lists four dates.
  const recurrence = { ...once, range: 1, endafter: 4, ...pattern }
  // The limit has to lie beyond the slowest row: starting in June 2026, the fourth March is that
  // of 2030.
  const days = daysOf(recurrence, Date.UTC(2026, 5, 1), Date.UTC(2031, 0, 1))
  expect(days.map((day) => new Date(day).toISOString().slice(5, 10)).join(' ')).toBe(expected)
})

test('a pattern reads like a sentence', () => {
  // Bits 1 and 4 are set, with Sunday as bit 0.
  const recurrence = { ...once, recurrencetype: 2, frequency: 2, repeaton: 0b0010010, range: 1 }
  expect(describeRecurrence({ ...recurrence, endafter: 10 })).toBe(
    'Every 2 weeks on Monday and Thursday, 10 times',
  )
})
