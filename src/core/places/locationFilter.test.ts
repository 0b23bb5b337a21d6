/*
 * Checks the location filter on one room in two shapes: a full record with named fields, and a
 * compact row run through `decodeLocationRows`, whose values are found by field id. In the table,
 * `readLocationFilter` turns the chosen values into conditions and `locationMatchesFilter` applies
 * them to both shapes, which must agree. The last test covers groups and `isHiddenFrom`.
 */
import { expect, test } from 'vitest'
import { FIELD_DATATYPES } from '../codes'
import type { LocationRecord } from '../records/places/location'
import { decodeLocationRows } from './fastLocation'
import { isHiddenFrom, locationMatchesFilter, readLocationFilter } from './locationFilter'

const { SLIDER, NUMBER, CHECKBOX, DATE, TIME, LIST, BITWISE, IMAGES, TEXT } = FIELD_DATATYPES
/**
 * The ids link these definitions to the compact row's values. The room has no entry for 12; only
 * the last test's extra row sets it.
 */
const fields = [
  { id: 3, fieldname: 'seatingCapacity', datatype: SLIDER },
  { id: 4, fieldname: 'locationImages', datatype: IMAGES },
  { id: 5, fieldname: 'equipment', datatype: BITWISE },
  { id: 6, fieldname: 'layout', datatype: LIST },
  { id: 7, fieldname: 'projector', datatype: CHECKBOX },
  { id: 8, fieldname: 'refurbished', datatype: DATE },
  { id: 9, fieldname: 'cleaned', datatype: TIME },
  { id: 10, fieldname: 'colour', datatype: TEXT },
  { id: 11, fieldname: 'plugs', datatype: NUMBER },
  { id: 12, fieldname: 'locationHidden', datatype: CHECKBOX },
]
/**
 * The text in `plugs` parses to no number and counts as 0, so a wanted minimum of 1 fails.
 */
const record: LocationRecord = {
  id: 42,
  name: 'Room',
  locationtype: 1,
  resourcetypes: [5, 6],
  pids: [4, 2],
  fields: [
    { id: 3, fieldname: 'seatingCapacity', datatype: SLIDER, value: 6 },
    { id: 5, fieldname: 'equipment', datatype: BITWISE, value: 6 },
    { id: 6, fieldname: 'layout', datatype: LIST, value: 12 },
    { id: 7, fieldname: 'projector', datatype: CHECKBOX, value: true },
    { id: 8, fieldname: 'refurbished', datatype: DATE, value: '2024-03-05T00:00:00.000Z' },
    { id: 9, fieldname: 'cleaned', datatype: TIME, value: '2020-01-01T08:30:00.000Z' },
    { id: 10, fieldname: 'colour', datatype: TEXT, value: 'blue' },
    { id: 11, fieldname: 'plugs', datatype: NUMBER, value: 'many' },
  ],
}
/**
 * There is no entry for `plugs` here; the missing value also counts as 0, so both shapes fail
 * alike.
 */
const row = {
  id: 42,
  n: 'Room',
  t: 1,
  o: 0,
  rt: [5, 6],
  pid: [2, 4],
  f: [
    { id: 3, n: 6 },
    { id: 5, n: 6 },
    { id: 6, n: 12 },
    { id: 7, n: 1 },
    { id: 8, d: '2024-03-05T00:00:00.000Z' },
    { id: 9, d: '2020-01-01T08:30:00.000Z' },
    { id: 10, t: 'blue' },
  ],
} as const
const places = [record, ...decodeLocationRows([], [{ ...row, f: [...row.f] } as never])]

const day = (date: string) => `${date}T00:00:00.000Z`
/**
 * The day differs from that of `cleaned`, so the time cases hold only if the day is ignored: 08:30
 * lies between 08:00 and 09:00.
 */
const at = (time: string) => `2026-06-01T${time}:00.000Z`

// The columns are the expected result, the name and the chosen values. Empty lists, false, empty
// text and null set no condition. Ids are compared as whole texts, so '6' finds 6 but 1 does not
// find 12.
test.each<[boolean, string, Record<string, unknown>]>([
  [true, 'no conditions', { equipment: [], projector: false, colour: '', plugs: null }],
  [true, 'a filter that no field stands for any more', { gone: [1] }],
  [true, 'enough seats', { seatingCapacity: '6' }],
  [false, 'too few seats', { seatingCapacity: 8 }],
  [false, 'a number that it lacks', { plugs: 1 }],
  [true, 'one of its kinds', { resourcetypefilter: ['9', '6'] }],
  [false, 'another kind', { resourcetypefilter: [9] }],
  [true, 'itself', { locationfilter: [41, '42'] }],
  [true, 'the building around it', { locationfilter: [2] }],
  [false, 'another floor', { locationfilter: [41] }],
  [true, 'any pictures', { locationImages: ['x'] }],
  [true, 'one of its things', { equipment: ['2', '1'] }],
  [false, 'a thing that it lacks', { equipment: [1] }],
  [true, 'its only entry', { layout: ['12'] }],
  [false, 'an entry that looks like a part of it', { layout: [1] }],
  [true, 'its feature', { projector: true }],
  [false, 'another text', { colour: 'red' }],
  [true, 'its day as the last one', { refurbished: { lower: null, upper: day('2024-03-05') } }],
  [false, 'a later day', { refurbished: { lower: day('2024-03-06'), upper: null } }],
  [true, 'a time whatever the day', { cleaned: { lower: at('08:00'), upper: at('09:00') } }],
  [false, 'a later time', { cleaned: { lower: at('09:00'), upper: null } }],
  [false, 'one of two conditions', { projector: true, resourcetypefilter: [9] }],
])('matches is %s for %s', (matches, _name, chosen) => {
  const filter = readLocationFilter(fields, chosen)
  expect(places.map((place) => locationMatchesFilter(place, filter))).toEqual([matches, matches])
})

test('a group never matches, and who may not see a place is not shown it', () => {
  const filter = readLocationFilter(fields, {})
  // An empty choice sets no limits, so the type alone makes this false.
  expect(locationMatchesFilter({ ...record, locationtype: 2 }, filter)).toBe(false)
  const hidden = decodeLocationRows([], [{ ...row, f: [{ id: 12, n: 1 }] } as never])
  const isHidden = (place: Parameters<typeof isHiddenFrom>[0]) => isHiddenFrom(place, fields, [8])
  expect([...places, ...hidden].map(isHidden)).toEqual([false, false, true])
  // The viewer is in group 8: sharing one group is enough to see the place, while a place only for
  // group 9 stays hidden.
  expect([[8], [9]].map((groups) => isHidden({ ...record, groups }))).toEqual([false, true])
})
