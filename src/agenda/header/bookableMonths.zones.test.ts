import { expect, test } from 'vitest'
import { bookableMonths } from './bookableMonths'

test.for([
  // A Wednesday: the days of this week before it can still be chosen.
  { today: [2026, 3, 15], weekStart: 1, first: '13', start: [2026, 3, 13], last: [2027, 2, 31] },
  // The week began in the previous month, whose last days count as the first month.
  { today: [2026, 3, 1], weekStart: 1, first: '30', start: [2026, 2, 30], last: [2027, 1, 28] },
  { today: [2026, 1, 1], weekStart: 0, first: '01', start: [2026, 1, 1], last: [2027, 0, 31] },
])('a year from $today on begins with its week', ({ today, weekStart, first, start, last }) => {
  const date = ([year = 0, month, day]: number[]) => new Date(year, month ?? 0, day)
  const months = bookableMonths(date(today), 1, weekStart)
  const days = months.flatMap(({ weeks }) => weeks.flat()).filter((day) => day !== null)
  expect(months).toHaveLength(12)
  expect(String(days[0]?.date)).toBe(first)
  expect(days[0]?.value).toEqual(date(start))
  expect(days.at(-1)?.value).toEqual(date(last))
  expect(days).toHaveLength(new Set(days.map(({ value }) => value.getTime())).size)
})
