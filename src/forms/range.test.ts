/*
 * Checks which values the range schema accepts, and that a custom message reaches the issue.
 */
import { safeParse } from 'valibot'
import { expect, test } from 'vitest'
import { range } from './range'

/**
 * Months count from zero, so 3 is April.
 */
const nine = new Date(2026, 3, 1, 9)
const ten = new Date(2026, 3, 1, 10).toISOString()

// Absent ends and unreadable dates both become NaN, and a comparison with NaN is false, so they
// fail without a check of their own.
test.each([
  ['nothing', null, true],
  ['an empty text', '', true],
  ['in order, as date and text', { lower: nine, upper: ten }, true],
  ['the same instant', { lower: nine, upper: nine }, false],
  ['the wrong way round', { lower: ten, upper: nine }, false],
  ['an open start', { lower: null, upper: ten }, false],
  ['not a date', { lower: nine, upper: 'soon' }, false],
])('%s', (_, value, isRight) => {
  expect(safeParse(range(), value).success).toBe(isRight)
})

test('says what is wrong', () => {
  const { issues } = safeParse(range('End after the start'), { lower: ten, upper: nine })
  expect(issues).toMatchObject([{ message: 'End after the start' }])
})
