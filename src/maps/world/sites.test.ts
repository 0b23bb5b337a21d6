/*
 * Checks how places are grouped into the entries of the world map: by building first, otherwise by
 * coordinates.
 */
import { expect, test } from 'vitest'
import { LOCATION_CATEGORIES } from '@/core/codes'
import { sitesOf } from './sites'

test('places at one spot make one site, named after their building', () => {
  const category = LOCATION_CATEGORIES.BUILDING
  const at = (lat: number, lng: number) => ({ coords: { lat, lng } })
  const sites = sitesOf([
    { id: 12, name: 'Floor 2', pids: [1], floorplanid: 52, ...at(51.5, 0) },
    { id: 1, name: 'Harbour House', category, floorplanid: 50, ...at(51.5, 0) },
    // Concatenated without a separator, their coordinates would be equal.
    { id: 2, name: 'West', ...at(1.5, 12.3) },
    { id: 3, name: 'East', ...at(1.51, 2.3) },
    { id: 4, name: 'Unmapped', category },
    { id: 41, name: 'Its floor', pids: [4], floorplanid: 54 },
    { id: 5, name: 'Lost', ...at(0, 0) },
    { id: 6, name: 'Annex', category, ...at(51.5, 0) },
  ])
  // Floor 12 opens the first site, yet name and plan come from its building, so 50 wins over 52.
  // Site 4 has no plan until its floor 41 brings 54.
  expect(sites.map(({ name, places, floorplanId }) => [name, places, floorplanId])).toEqual([
    ['Harbour House', [12, 1], 50],
    ['West', [2], undefined],
    ['East', [3], undefined],
    ['Unmapped', [4, 41], 54],
    ['Lost', [5], undefined],
    ['Annex', [6], undefined],
  ])
  // Zeros count as no coordinates for 5, and 6 finds its spot already taken by Harbour House.
  expect(sites.filter(({ position }) => !position).map(({ id }) => id)).toEqual([4, 5, 6])
})
