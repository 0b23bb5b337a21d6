import { expect, test } from 'vitest'
import { placeHours } from './placeHours'

test.each([
  [{ TimeZone: 'UTC', StartOfDay: '08:00:00', EndOfDay: '18:00:00' }, [8, 18]],
  [{ closes: '18:00', opens: '8:00' }, [8, 18]],
  [{ StartOfDay: '08:00:00', lunch: '12:00' }, undefined],
  [{ TimeZone: 'UTC', WorkingDays: '62' }, undefined],
  [{}, undefined],
])('the hours of %o', (settings, expected) => {
  const hours = placeHours(Object.entries(settings).map(([id, value]) => ({ id, value })))
  expect(hours && [hours.from.getHours(), hours.to.getHours()]).toEqual(expected)
})
