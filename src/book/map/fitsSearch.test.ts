import { expect, test } from 'vitest'
import { FIELD_DATATYPES } from '@/core/codes'
import type { StoredFilter } from '@/profile/storedFilter'
import { fitsSearch } from './fitsSearch'

const { BITWISE, NUMBER } = FIELD_DATATYPES
const desk = {
  id: 7,
  name: 'Desk',
  locationtype: 1,
  pids: [4, 2],
  resourcetypes: [3],
  groups: [8],
  fields: [
    { id: 1, fieldname: 'equipment', datatype: BITWISE, value: 6 },
    { id: 2, fieldname: 'seatingCapacity', datatype: NUMBER, value: 3 },
  ],
} as const

test.each<[boolean, string, StoredFilter]>([
  [true, 'its kind', { resourcetypefilter: [3] }],
  [false, 'another kind', { resourcetypefilter: [1] }],
  [true, 'the floor around it', { locationfilter: [4] }],
  [false, 'another floor', { locationfilter: ['5'] }],
  [true, 'one of its things', { equipment: [2] }],
  [false, 'a thing that it lacks', { equipment: [1] }],
  [false, 'more seats', { seatingCapacity: 4 }],
])('a desk shows: %s, for somebody who wants %s', (isShown, _what, filter) => {
  expect(fitsSearch({ ...desk, fields: [...desk.fields] } as never, filter, [8])).toBe(isShown)
})

test('what is for others or hidden shows nobody, and floors show whatever is wanted', () => {
  const place = { ...desk, pids: [], resourcetypes: [], groups: [8], fields: [] }
  expect(fitsSearch(place, {}, [9])).toBe(false)
  const hidden = { id: 3, fieldname: 'locationHidden', datatype: 3, value: true }
  expect(fitsSearch({ ...place, fields: [hidden] }, {}, [8])).toBe(false)
  const floor = { ...place, locationtype: 2 as const, groups: [] }
  expect(fitsSearch(floor, { resourcetypefilter: [1] }, [])).toBe(true)
})
