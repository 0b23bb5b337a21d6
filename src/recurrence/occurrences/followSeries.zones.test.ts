import { expect, test } from 'vitest'
import { followSeries } from './followSeries'

const at = (day: number, hour: number) => new Date(2026, 5, day, hour)
const minutes = { custompreparationtime: 0, customcleanuptime: 0 }
const before = { startdate: at(1, 9), enddate: at(1, 10), locations: [7], ...minutes }
const after = { startdate: at(1, 14), enddate: at(1, 16), locations: [8], ...minutes }
const usual = { occurrenceDate: at(8, 9), startDate: at(8, 9), endDate: at(8, 10), ...minutes }

test('a day with another place moves with its series, and stays in that place', () => {
  const moved = { occurrenceDate: at(8, 14), startDate: at(8, 14), endDate: at(8, 16) }
  expect(followSeries([{ ...usual, locations: [9] }], before, after)).toMatchObject([
    { ...moved, locations: [9] },
  ])
})

test('a day at another time changes its place with the series, and stays at that time', () => {
  const own = { startDate: at(9, 11), endDate: at(9, 12), customcleanuptime: 5 }
  expect(followSeries([{ ...usual, ...own, locations: [7] }], before, after)).toMatchObject([
    { ...own, occurrenceDate: at(8, 14), locations: [8] },
  ])
})

test('a night in which the clock changes moves along as well', () => {
  const night = { ...before, startdate: at(1, 22), enddate: at(2, 6) }
  const later = { ...night, startdate: at(1, 23), enddate: at(2, 7) }
  // Summer time begins in Berlin.
  const [evening, morning] = [new Date(2026, 2, 28, 22), new Date(2026, 2, 29, 6)]
  const exception = { ...usual, occurrenceDate: evening, startDate: evening, endDate: morning }
  expect(followSeries([{ ...exception, locations: [9] }], night, later)).toMatchObject([
    { startDate: new Date(2026, 2, 28, 23), endDate: new Date(2026, 2, 29, 7) },
  ])
})
