import { expect, test } from 'vitest'
import { FIELD_DATATYPES } from '@/core/codes'
import type { LocationField } from '@/core/records/places/location'
import { amenitiesOf, factsOf, fieldsFor } from './placeFacts'

const { BITWISE, CHECKBOX, DATE, IMAGES, LIST, NUMBER, PASSWORD, TEXT, TIME } = FIELD_DATATYPES
const patterns = { date: 'dd/MM/yyyy', time: 'HH:mm' }
const source = [
  { id: 1, text: 'One' },
  { id: 2, text: 'Two' },
  { id: 4, text: 'Four' },
]
function field(datatype: number, value: unknown, more: Partial<LocationField> = {}) {
  return { id: 1, fieldname: 'x', name: 'X', datatype, value, source, ...more }
}

test.each([
  [LIST, [2], 'Two'],
  [LIST, '4', 'Four'],
  [BITWISE, 5, 'One, Four'],
  [PASSWORD, 'abc', '***'],
  [TIME, { lower: '2026-06-09T09:05:00Z', upper: '2026-06-09T17:00:00Z' }, '09:05 – 17:00'],
  [DATE, '2026-06-09T00:00:00Z', '06/09/2026'],
  [TEXT, '', undefined],
  [IMAGES, [{ image: 'a' }], undefined],
  [NUMBER, 8, undefined],
])('a field of type %s with %j reads %s', (datatype, value, text) => {
  expect(factsOf([field(datatype, value)], patterns)[0]?.text).toBe(text)
})

test('equipment has an amount or an icon, and what has neither is left out', () => {
  const fields = [
    field(NUMBER, 8, { code: 'seatingCapacity' }),
    field(CHECKBOX, true, { code: 'projector' }),
    field(CHECKBOX, true),
    field(CHECKBOX, false),
    field(NUMBER, 0),
    field(TEXT, 'By the window'),
  ]
  expect(amenitiesOf(fields).map(({ icon, value }) => icon ?? value)).toEqual([
    8,
    'video-outline',
    'check',
  ])
})

test('what is meant for a group is told to nobody else', () => {
  const fields = [field(TEXT, 'Secret', { groups: [7] }), field(TEXT, 'Open', { groups: [] })]
  const told = (groups: number[]) => fieldsFor(fields, groups).map(({ value }) => value)
  expect(told([7, 3])).toEqual(['Secret', 'Open'])
  expect(told([3])).toEqual(['Open'])
  expect(told([])).toEqual(['Open'])
})
