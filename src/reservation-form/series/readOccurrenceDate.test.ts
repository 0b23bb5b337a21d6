import { expect, test } from 'vitest'
import { MIN_DATE } from '@/core/codes'
import { readOccurrenceDate } from './readOccurrenceDate'

test.for([
  [MIN_DATE, true],
  ['2024-03-05T08:00:00.000Z', true],
  ['2024-03-05T08:00:00Z', true],
  ['2024-03-05', false],
  ['2024-03-05T08:00:00+02:00', false],
  ['yesterday', false],
] as const)('“%s” names an occurrence: %s', ([text, isValid]) => {
  expect(readOccurrenceDate(text)).toBe(isValid ? text : undefined)
})
