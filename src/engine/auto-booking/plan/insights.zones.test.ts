import { expect, test } from 'vitest'
import { locationsOf, monthsOf, plannedDay, spreadOf, workingWeeks } from './insights'

const at = (d: string, id = 1) => {
  const day = plannedDay([{ d, id, w: 1 }])
  if (!day) throw new Error('No day')
  return day
}

test('the heaviest location is planned, the first of equals, on the day that is named', () => {
  const entries = [
    { d: '2026-06-10', id: 1, w: 2 },
    { d: '2026-06-10', id: 2, w: 5, r: 'Half full' },
    { d: '2026-06-10', id: 3, w: 5 },
  ]
  expect(plannedDay(entries)).toEqual({
    day: new Date(2026, 5, 10),
    location: 2,
    occupancy: 'Half full',
  })
  expect(plannedDay([])).toBeUndefined()
})

test('days are counted by weekday, by location and by the month of their year', () => {
  const days = [
    at('2027-01-04', 7),
    at('2026-12-27', 8),
    at('2026-01-05', 7),
    at('2026-12-28', 9),
    at('2027-01-05', 8),
  ]
  expect(spreadOf(days).map(({ weekday, days }) => [weekday, days.length])).toEqual([
    [1, 3],
    [2, 1],
    [0, 1],
  ])
  expect(locationsOf(days).map(({ id, days }) => [id, days.length])).toEqual([
    [7, 2],
    [8, 2],
    [9, 1],
  ])
  expect(monthsOf(days).map(({ month, days }) => [month.getFullYear(), days.length])).toEqual([
    [2026, 1],
    [2026, 2],
    [2027, 2],
  ])
})

test('a period is as many weeks as it is nearest to', () => {
  const weeks = [3, 4, 10, 11].map((days) =>
    workingWeeks(new Date(2026, 9, 20), new Date(2026, 9, 20 + days)),
  )
  expect(weeks).toEqual([0, 1, 1, 2])
})
