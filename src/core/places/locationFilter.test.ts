import { expect, test } from 'vitest'
import { FIELD_DATATYPES } from '../codes'
import { getFieldValuesByName } from './locationFields'
import { locationMatchesFilter } from './locationFilter'

const filterIds = {
  resourcetypefilter: '1',
  locationfilter: '2',
  seatingCapacity: '3',
  locationImages: '4',
}
const room = {
  id: 42,
  locationtype: 1,
  resourcetypes: [5, 6],
  fieldsValues: { 3: 6, 10: [7, 8], 11: '7,12', 12: true, 13: 'blue' },
} as const

test.each<[boolean, string, Record<string, unknown>]>([
  [true, 'no conditions', { 1: [], 10: [], 12: false, 13: '', 14: null }],
  [true, 'enough seats', { 3: 6 }],
  [false, 'too few seats', { 3: '8' }],
  [true, 'one of its types', { 1: ['9', '6'] }],
  [false, 'other types', { 1: [9] }],
  [true, 'itself', { 2: [41, '42'] }],
  [false, 'other locations', { 2: [41] }],
  [true, 'any images', { 4: ['x'] }],
  [true, 'a listed value', { 10: ['8'] }],
  [true, 'a value within a text', { 11: [12] }],
  [false, 'a field that it lacks', { 15: [1] }],
  [false, 'a feature that it lacks', { 16: true }],
  [false, 'another text', { 13: 'red' }],
  [false, 'one of two conditions', { 3: 6, 12: true, 1: [9] }],
])('matches is %s for %s', (matches, _name, values) => {
  expect(locationMatchesFilter(room, values, filterIds)).toBe(matches)
})

test('a group never matches', () => {
  expect(locationMatchesFilter({ ...room, locationtype: 2 }, {}, filterIds)).toBe(false)
})

test('field values by name take the form of their datatype', () => {
  const { LIST, NUMBER, TEXT } = FIELD_DATATYPES
  const fields = [
    { id: 1, fieldname: 'none', datatype: LIST, value: null },
    { id: 2, fieldname: 'one', datatype: LIST, value: 4 },
    { id: 3, fieldname: 'unreadable', datatype: NUMBER, value: 'many' },
    { id: 4, fieldname: 'number', datatype: NUMBER, value: '12' },
    { id: 5, fieldname: 'text', datatype: TEXT, value: null },
  ]
  expect(getFieldValuesByName({ id: 1, name: 'Room', fields })).toEqual({
    none: [],
    one: [4],
    unreadable: Number.NEGATIVE_INFINITY,
    number: '12',
    text: '',
  })
})
