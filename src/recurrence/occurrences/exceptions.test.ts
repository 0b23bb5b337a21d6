import { expect, test } from 'vitest'
import { layOver, planned, readExceptions, withOccurrence, type Occurrence } from './exceptions'

const common = { locations: [7, 8], custompreparationtime: 15, customcleanuptime: 0 }
const at = (day: number, hour: number) => new Date(2026, 5, day, hour)
const instance = (day: number, hour = 9) => ({
  occurrenceDate: at(day, hour),
  startDate: at(day, hour),
  endDate: at(day, hour + 1),
})
const plan = planned(instance(5), common)

test.each<[string, Partial<Occurrence>, boolean]>([
  ['left out', { skip: true }, true],
  ['at the same time of another day', { startDate: at(6, 9), endDate: at(6, 10) }, true],
  ['longer', { endDate: at(5, 12) }, true],
  ['with other minutes', { custompreparationtime: 0 }, true],
  ['without a place', { locations: [7] }, true],
  ['with its places in another order', { locations: [8, 7] }, false],
  ['as planned', {}, false],
])('a date %s', (_, change, isException) => {
  const before = readExceptions([{ ...plan, startDate: at(5, 7) }])
  expect(withOccurrence(before, { ...plan, ...change }, plan).size).toBe(isException ? 1 : 0)
})

test('what was changed lies over the planned dates, also once the series starts later', () => {
  const moved = {
    ...plan,
    startDate: at(6, 13),
    endDate: at(6, 14),
    locations: [9],
    locationsearches: [7, 9].map((locationid) => ({ locationid, searchid: 'a' })),
    skip: true,
  }
  const exceptions = withOccurrence(new Map(), moved, plan)
  expect(layOver([instance(5, 10), instance(12, 10)], exceptions, common)).toMatchObject([
    { occurrenceDate: at(5, 10), startDate: at(6, 13), locations: [9], skip: true },
    { startDate: at(12, 10), locations: [7, 8], skip: false },
  ])
  expect(exceptions.values().next().value?.differences).toMatchObject({
    locations: { added: [9], removed: [7, 8] },
  })
  expect(exceptions.values().next().value?.locationsearches).toEqual([
    { locationid: 9, searchid: 'a' },
  ])
})

test('what an exception of the server doesn’t name stays as planned', () => {
  const { occurrenceDate, startDate, endDate } = plan
  const sparse = { occurrenceDate, startDate, endDate, customcleanuptime: 5, locations: undefined }
  const [occurrence] = layOver([instance(5)], readExceptions([sparse]), common)
  expect(occurrence).toMatchObject({ ...common, customcleanuptime: 5, skip: false })
})
