/*
 * Checks that a date string, an instant and a `Date` late in the evening all lead to local
 * midnight of the same day.
 */
import { expect, test } from 'vitest'
import { readServerDay } from './serverDay'

const day = new Date(2027, 0, 5)

test.each([
  ['a date without a time', '2027-01-05'],
  ['the instant of local midnight', day.toISOString()],
  ['the `Date` of a script', new Date(2027, 0, 5, 23, 59, 59, 999)],
])('%s is that day', (_, value) => {
  expect(readServerDay(value)).toEqual(day)
})

test('what is no date is no day', () => {
  // "2027-13-05" has the form of a plain day, but no such month exists, so only the check for an
  // invalid date rejects it.
  const values = [undefined, null, '', 'soon', '2027-13-05', new Date(Number.NaN), 5, {}]
  expect(values.map(readServerDay)).toEqual(values.map(() => undefined))
})
