/*
 * Runs the pure functions behind a place search on small hand-made data, without a server or the
 * state machine. The helpers fill in just the fields under test, and casts cover the rest.
 */
import { expect, test } from 'vitest'
import { FIELD_DATATYPES } from '@/core/codes'
import type {
  LocationFilterField,
  LocationSearchReply,
  LocationSearchRequest,
} from '@/core/records/places/locationSearch'
import type { LocationRecord } from '@/core/records/places/location'
import {
  filterValuesFromFields,
  formIdForResourceTypes,
  isBadFilter,
  mergeFilterValues,
  takeReply,
} from './searchReply'

const rows = (...ids: number[]) => ids.map((locationid) => ({ locationid }))
const reply = (searchid: string, ids: number[], totallocationcount = 25): LocationSearchReply => ({
  searchid,
  locations: rows(...ids),
  totallocationcount,
  calculatedfilters: [],
})
const request = (pagenumber: number, searchid: string | null = null) =>
  ({ pagenumber, searchid }) as LocationSearchRequest

test('pages of one search add up, and another search takes their place', () => {
  const first = takeReply(request(0), reply('a', [1, 2]))
  expect(first.request).toMatchObject({ pagenumber: 0, searchid: 'a' })

  // Id 2 comes twice but is kept once. The total stays at the first page's 25, not the 99 sent
  // here.
  const second = takeReply(request(1, 'a'), reply('a', [2, 3], 99), first)
  expect(second.rows).toEqual(rows(1, 2, 3))
  expect(second.total).toBe(25)

  // Id 3 is already held, so nothing is added and the total drops from 25 to the 3 rows, which
  // ends paging.
  expect(takeReply(request(2, 'a'), reply('a', [3]), second).total).toBe(3)
  // The request continued search a, but the reply belongs to b, so its rows replace the old ones
  // and the page restarts at 0.
  const other = takeReply(request(1, 'a'), reply('b', [7]), first)
  expect(other.rows).toEqual(rows(7))
  expect(other.request.pagenumber).toBe(0)
})

test.each([
  ['a set in any order', [12, 3], 1],
  ['not a part of it', [12], 0],
  ['not more than it', [3, 12, 4], 0],
  ['no type twice', [5, 5], 0],
  ['the first of two', [5], 2],
  ['none without types', [], 0],
])('a form is for %s', (_, types, id) => {
  const forms = [
    { id: 1, resourcetypes: [3, 12] },
    { id: 2, resourcetypes: [5] },
    { id: 3, resourcetypes: [5] },
  ]
  // Both sides are sorted as strings before comparing, so 12, 3 and 3, 12 each become "12;3".
  expect(formIdForResourceTypes(types, forms)).toBe(id)
  // Forms 2 and 3 both fit; the wanted id decides.
  expect(formIdForResourceTypes([5], forms, 3)).toBe(3)
})

test('filters: what people chose counts more than what fields bring along', () => {
  const { LIST, CHECKBOX, RESOURCE_TYPE } = FIELD_DATATYPES
  const field = (fieldname: string, datatype: number, value: unknown) =>
    ({ fieldname, datatype, value }) as LocationFilterField
  const defaults = filterValuesFromFields([
    field('resourcetypefilter', RESOURCE_TYPE, 4),
    field('quiet', CHECKBOX, false),
    field('layout', LIST, []),
    field('video', CHECKBOX, true),
  ])
  expect(defaults).toEqual({ resourcetypefilter: [4], video: true })
  const stored = { video: false, locationfilter: [12, '13', 'UK'] }
  // An explicit false survives as a stored value and beats the default true. 'UK' is dropped as
  // non-numeric, while '13' stays a string.
  expect(mergeFilterValues(defaults, stored)).toEqual({
    resourcetypefilter: [4],
    video: false,
    locationfilter: [12, '13'],
  })
})

test('a stored filter that can’t find what its form is for is a bad one', () => {
  const places: Record<string, Partial<LocationRecord>> = {
    7: { locationtype: 1, resourcetypes: [9] },
    8: { locationtype: 2, resourcetypes: [9] },
  }
  const isBad = (types: number[], locationfilter: number[]) =>
    isBadFilter(
      { resourcetypefilter: types, locationfilter },
      [1, 2],
      (id) => (places[id] ?? null) as LocationRecord | null,
    )
  expect(isBad([1], [])).toBe(true)
  // The extra type 3 does no harm. Place 8 isn't of the location type whose resource types count,
  // and 99 is unknown, so neither makes the filter bad.
  expect(isBad([2, 1, 3], [8, 99])).toBe(false)
  expect(isBad([1, 2], [7])).toBe(true)
})
