/*
 * Checks the calendar arithmetic with dates built from local fields, as the functions themselves
 * read them. Weeks and months are moved first, then days are counted across a year, and last the
 * month grids combine these steps.
 */
import { expect, test } from 'vitest'
import {
  addMonthsClamped,
  buildMonthGrids,
  dayDifference,
  getFirstDayOfWeek,
  shiftMonthStart,
} from './calendar'

const MONDAY = 1

test('finds weeks by any first weekday', () => {
  const wednesday = new Date(2024, 2, 6, 9, 15)
  expect(getFirstDayOfWeek(wednesday, MONDAY)).toEqual(new Date(2024, 2, 4, 9, 15))
  expect(getFirstDayOfWeek(wednesday, 0)).toEqual(new Date(2024, 2, 3, 9, 15))
  // A date already on the first weekday moves back (3 - 3 + 7) % 7 = 0 days.
  expect(getFirstDayOfWeek(wednesday, 3)).toEqual(wednesday)
})

test('moves by months without skipping short ones', () => {
  expect(addMonthsClamped(new Date(2024, 0, 31, 8), 1)).toEqual(new Date(2024, 1, 29))
  expect(addMonthsClamped(new Date(2024, 0, 31), -2)).toEqual(new Date(2023, 10, 30))
  expect(shiftMonthStart(new Date(2024, 2, 15), -1)).toEqual(new Date(2024, 1, 1))
  expect(shiftMonthStart(new Date(2024, 2, 15), 0)).toEqual(new Date(2024, 2, 15))
})

test('a year of days is counted whole, whenever the clocks change', () => {
  const start = new Date(2024, 0, 1, 12)
  // Noon against 00:30 is never a whole number of days, so this also needs the times of day
  // dropped.
  for (let day = 0; day < 366; day++)
    expect(dayDifference(start, new Date(2024, 0, 1 + day, 0, 30))).toBe(day)
})

test('draws months as weeks', () => {
  const [march, april] = buildMonthGrids(new Date(2024, 2, 15), 2, MONDAY)
  expect([march?.monthIndex, march?.year, april?.monthIndex]).toEqual([2, '2024', 3])
  const dates = march?.weekArray.map((week) => week.map((day) => day?.date ?? null))
  expect(dates).toHaveLength(5)
  expect(dates?.[0]).toEqual([null, null, null, null, '01', '02', '03'])
  expect(dates?.[4]).toEqual([25, 26, 27, 28, 29, 30, 31])

  const [fromSunday] = buildMonthGrids(new Date(2024, 2, 15), 1, 0)
  // March 2024 starts on a Friday: five blanks from Sunday push the 31st into a sixth week.
  expect(fromSunday?.weekArray).toHaveLength(6)
  expect(fromSunday?.weekArray[5]?.[0]).toEqual({
    date: 31,
    value: new Date(2024, 2, 31),
    dayIndex: 0,
  })
})
