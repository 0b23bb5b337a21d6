/*
 * Checks the text that one active filter yields for different field datatypes. The rows share one
 * field named 'Seats' and differ in datatype and value; a row that expects undefined means that
 * the filter yields no chip.
 */
import { expect, test } from 'vitest'
import { FIELD_DATATYPES } from '@/core/codes'
import { filterLimits } from './filterLimits'

const types = FIELD_DATATYPES
const names = {
  looseTypes: [{ id: 9, name: 'Lockers' }] as never,
  nameOf: (id: number | string) => ({ 4: 'Harbour House', 5: 'Floor 2' })[id],
}

test.each([
  ['chosen entries by their texts', types.LIST, ['2', 1], 'Round, U'],
  ['the bits of a mask', types.BITWISE, 3, 'Round, U'],
  ['kinds of place that no form is for', types.RESOURCE_TYPE, [1, 9], 'Lockers'],
  ['the first place, and how many more', types.LOCATION_DRILLDOWN, [4, 5], 'Harbour House +1'],
  ['a place that is gone', types.LOCATION_DRILLDOWN, [6], 'Seats'],
  ['the least that will do', types.SLIDER, 8, 'Seats ≥ 8'],
  ['a number that is none', types.NUMBER, 'x', undefined],
  ['something that must be there', types.CHECKBOX, true, 'Seats'],
  ['a range without ends', types.DATE, { lower: null, upper: null }, undefined],
  ['an empty list', types.LIST, [], undefined],
] as const)('a chip names %s', (_, datatype, value, text) => {
  // The LIST row gives its ids as '2' and 1, yet expects 'Round, U': the text follows the order of
  // this list, and string and number ids match alike.
  const source = [
    { id: 1, text: 'Round' },
    { id: 2, text: 'U' },
  ]
  const field = { id: 7, fieldname: 'seats', name: 'Seats', datatype, source }
  expect(filterLimits([field], { seats: value }, names)[0]?.text).toBe(text)
})
