import { expect, test } from 'vitest'
import { movedRange, type Range } from './movedRange'

const at = (day: number, hour: number, minute = 0) => new Date(2026, 4, day, hour, minute)
const HOUR = 3_600_000
const range = { lower: at(1, 10), upper: at(1, 11) }

test.each<[string, Partial<Range>, Range]>([
  ['past the end', { lower: at(1, 11, 30) }, { lower: at(1, 11, 30), upper: at(1, 12, 30) }],
  ['earlier', { lower: at(1, 9) }, { lower: at(1, 9), upper: at(1, 11) }],
  ['to a later day', { lower: at(3, 10) }, { lower: at(3, 10), upper: at(3, 11) }],
])('a start moved %s', (_, moved, expected) => {
  expect(movedRange(range, moved, HOUR)).toEqual(expected)
})

test('an end on the start pushes that back', () => {
  expect(movedRange(range, { upper: at(1, 10) }, HOUR)).toEqual({
    lower: at(1, 9),
    upper: at(1, 10),
  })
})
