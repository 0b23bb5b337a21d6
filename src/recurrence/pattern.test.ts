import { expect, test } from 'vitest'
import { RECURRENCE_TYPES } from '@/core/codes'
import { boundedNumber, proposedPattern, weekdayCode } from './pattern'

const { DAILY, WEEKLY, MONTHLY, YEARLY } = RECURRENCE_TYPES

test.each([
  ['', 2],
  ['abc', 2],
  ['1', 2],
  ['12.5', 2],
  [' 7', 2],
  ['007', 7],
  ['٧', 7],
  ['366', 365],
  ['1e10', 365],
])('“%s” between 2 and 365 is %i', (typed, number) => {
  expect(boundedNumber(typed, 2, 365)).toBe(number)
})

test.each([
  [DAILY, new Date(2026, 1, 1)],
  [WEEKLY, new Date(2026, 1, 7)],
  // February is short.
  [MONTHLY, new Date(2026, 1, 28)],
  [YEARLY, new Date(2027, 0, 31)],
])('a series of type %i is proposed to end on its second date', (type, endby) => {
  expect(proposedPattern(type, new Date(2026, 0, 31, 9)).endby).toEqual(endby)
})

test('Sunday keeps its meaning from one way to repeat to another', () => {
  expect([0, 7, 1, 8].map((weekday) => weekdayCode(YEARLY, weekday))).toEqual([7, 7, 1, 8])
  expect([0, 7, 1, 8].map((weekday) => weekdayCode(MONTHLY, weekday))).toEqual([0, 0, 1, 8])
})
