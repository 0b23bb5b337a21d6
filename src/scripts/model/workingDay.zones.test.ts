import { expect, test } from 'vitest'
import { nextWorkingDay } from './workingDay'
import { todayAtTime, withTimeOfDay } from './timeOfDay'

const mondayToFriday = '62'

test('the next working day has the same time, also over a night in which the clocks change', () => {
  // The Saturdays before the clocks change in Berlin or New York.
  const changes = [
    new Date(2026, 2, 28, 9, 30),
    new Date(2026, 2, 7, 9, 30),
    new Date(2026, 9, 24, 9, 30),
  ]
  for (const saturday of changes) {
    const monday = new Date(saturday)
    monday.setDate(monday.getDate() + 2)
    expect(nextWorkingDay(saturday, mondayToFriday)).toEqual(monday)
    expect(nextWorkingDay(saturday, ['2', '4'])).toEqual(monday)
  }
})

test('without a working day there is none', () => {
  expect(nextWorkingDay(new Date(2026, 2, 28), '0')).toBeUndefined()
})

test('times of day move a date, or today', () => {
  const late = new Date(2026, 2, 1, 23, 59, 30)
  expect(withTimeOfDay(late, new Date(2020, 0, 1, 7, 15))).toEqual(new Date(2026, 2, 1, 7, 15))
  expect(late).toEqual(new Date(2026, 2, 1, 23, 59, 30))
  expect(todayAtTime('08:30:45')).toEqual(new Date(new Date().setHours(8, 30, 0, 0)))
  expect(todayAtTime('soon').getTime()).toBeNaN()
})
