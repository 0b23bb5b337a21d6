/*
 * Checks the day functions with dates in local time, so the outcome may depend on the time zone of
 * the run.
 */
import { expect, test } from 'vitest'
import { comingRanges, toggleDay, withoutRange } from './daysAway'

/**
 * Months count from 1 here, but from 0 in the plain `Date` calls below, where 5 is June.
 */
const day = (month: number, date: number) => new Date(2026, month - 1, date)
const at = (...days: Date[]) => days.map(Number)

test('days in a row are one range, also where the clocks change between them', () => {
  // In Europe and America, one of these nights is an hour longer.
  const days = at(
    day(10, 27),
    day(10, 24),
    day(10, 25),
    day(10, 26),
    day(10, 31),
    day(11, 1),
    day(11, 2),
  )
  // Seen from 1 September, 1 January is over and disappears.
  const ranges = comingRanges([...days, ...at(day(11, 20), day(1, 1))], new Date(2026, 8, 1, 9))
  expect(ranges).toEqual([
    { first: day(10, 24), last: day(10, 27) },
    { first: day(10, 31), last: day(11, 2) },
    { first: day(11, 20), last: day(11, 20) },
  ])
})

test('today still counts, yesterday doesn’t, and both stay when another day is toggled', () => {
  const days = at(day(6, 9), day(6, 10))
  const now = new Date(2026, 5, 10, 15)
  expect(comingRanges(days, now)).toEqual([{ first: day(6, 10), last: day(6, 10) }])
  // Given as 08:00, but stored as midnight.
  const more = toggleDay(days, new Date(2026, 5, 12, 8))
  expect(more).toEqual([...days, ...at(day(6, 12))])
  expect(toggleDay(more, day(6, 12))).toEqual(days)
  expect(withoutRange(more, { first: day(6, 10), last: day(6, 12) })).toEqual(at(day(6, 9)))
})
