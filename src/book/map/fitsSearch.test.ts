import { expect, test } from 'vitest'
import { fitsSearch } from './fitsSearch'

test('places that fit are shown, and floors whatever is wanted', () => {
  const place = { id: 7, name: 'Desk', locationtype: 1 as const, resourcetypes: [3], groups: [8] }
  const fits = fitsSearch([], { resourcetypefilter: [3] }, [8])
  expect(fits(place)).toBe(true)
  expect(fits({ ...place, resourcetypes: [1] })).toBe(false)
  expect(fits({ ...place, groups: [9] })).toBe(false)
  expect(fits({ id: 2, name: 'Floor', locationtype: 2 })).toBe(true)
})
