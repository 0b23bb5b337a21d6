import { expect, test } from 'vitest'
import { FIELD_DATATYPES } from '@/core/codes'
import { fieldHint, readDateValue, sortedOptions, withDay, withTime } from './fieldValue'

test.for([
  ['the least of a slider without a value', FIELD_DATATYPES.SLIDER, '{value} seats', 0, '2 seats'],
  ['only the first of two', FIELD_DATATYPES.TEXT, '{value} or {value}', 'A$&', 'A$& or {value}'],
  ['either spelling', FIELD_DATATYPES.TEXT, '{0}!', 7, '7!'],
  ['nothing as 0', FIELD_DATATYPES.TEXT, '{0}', null, '0'],
] as const)('a hint names its value: %s', ([, datatype, hint, value, text]) => {
  expect(fieldHint({ datatype, hint, range: { min: 2, max: 9 } }, value)).toBe(text)
})

test('a stored 09:00 is 09:00 everywhere, and keeps its day when the time changes', () => {
  const stored = '2024-05-01T09:00:00Z'
  expect(readDateValue(stored)).toEqual(new Date(2024, 4, 1, 9))
  expect(withTime(stored, new Date(2030, 0, 1, 10, 30, 45))).toEqual(new Date(2024, 4, 1, 10, 30))
  expect(withDay(stored, new Date(2024, 10, 3))).toEqual(new Date(2024, 10, 3, 9))
  expect(withDay(null, new Date(2024, 10, 3, 17))).toEqual(new Date(2024, 10, 3))
  expect(readDateValue('')).toBeNull()
  expect(readDateValue('soon')).toBeNull()
})

test('choices are sorted as people count', () => {
  const source = ['Room 10', 'room 2', 'Room 1'].map((text, id) => ({ id, text }))
  expect(sortedOptions({ source }, 'en').map(({ name }) => name)).toEqual([
    'Room 1',
    'room 2',
    'Room 10',
  ])
})
