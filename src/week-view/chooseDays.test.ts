/*
 * Checks that the range skips weekends in both directions and that the search ends when no day
 * qualifies.
 */
import { expect, test } from 'vitest'
import { chooseDays } from './chooseDays'

/** Of June 2026: the 1st is a Monday. */
const day = (date: number) => new Date(2026, 5, date)
const isWeekend = (date: Date) => [0, 6].includes(date.getDay())

// Backwards from Sunday the 7th, the start moves over Saturday to Friday the 5th, then the 8th and
// 9th complete the three days. The 3rd is a working day, so it stays the start.
test.each([
  { from: 5, isBackwards: false, days: [5, 8, 9] },
  { from: 6, isBackwards: false, days: [8, 9, 10] },
  { from: 7, isBackwards: true, days: [5, 8, 9] },
  { from: 3, isBackwards: true, days: [3, 4, 5] },
])('from the $from: the working days $days', ({ from, isBackwards, days }) => {
  const chosen = chooseDays(day(from), 3, { isOff: isWeekend, isBackwards, reach: 14 })
  expect(chosen).toEqual(days.map(day))
})

test('somebody who never works is not looked after for ever', () => {
  const never = { isOff: () => true, reach: 60 }
  expect(chooseDays(day(1), 3, never)).toBeUndefined()
  expect(chooseDays(day(1), 3, { ...never, isBackwards: true })).toBeUndefined()
})
