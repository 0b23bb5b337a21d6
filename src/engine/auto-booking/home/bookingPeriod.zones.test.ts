import { expect, test } from 'vitest'
import { addDays } from '@/core/dates/calendar'
import { isLongEnough, presetStarts } from './bookingPeriod'

const day = (year: number, month: number, date: number) => new Date(year, month - 1, date)

test.each([
  [
    'a Sunday',
    day(2026, 12, 20),
    [
      [12, 21],
      [12, 21],
      [12, 28],
      [1, 4],
    ],
  ],
  [
    'a Monday',
    day(2026, 12, 21),
    [
      [12, 22],
      [12, 28],
      [1, 4],
      [1, 4],
    ],
  ],
  [
    'a Saturday',
    day(2026, 6, 13),
    [
      [6, 14],
      [6, 15],
      [6, 22],
      [7, 6],
    ],
  ],
  [
    'the end of a month',
    day(2027, 1, 31),
    [
      [2, 1],
      [2, 1],
      [2, 8],
      [2, 1],
    ],
  ],
])('on %s, the starts are tomorrow and the coming Mondays', (_, today, expected) => {
  const starts = presetStarts(today).map(({ date }) => [date.getMonth() + 1, date.getDate()])
  expect(starts).toEqual(expected)
})

test('a start is offered where the server books far enough beyond it', () => {
  const today = day(2026, 10, 20)
  const offered = [7, 10, 14, 28, 29].map(
    (days) => presetStarts(today, addDays(today, 1 + days)).length,
  )
  expect(offered).toEqual([1, 2, 3, 3, 4])
})

test('two weeks are fourteen days, whatever the clocks do, and none is too short without a least', () => {
  // Daylight saving time ends within this period in Europe and America.
  const from = day(2026, 10, 20)
  expect([13, 14].map((days) => isLongEnough(from, addDays(from, days), 2))).toEqual([false, true])
  expect([0, 1].map((days) => isLongEnough(from, addDays(from, days), 0))).toEqual([false, true])
})
