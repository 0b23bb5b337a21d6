/*
 * Checks that places sharing coordinates, or a parent when they have none, are gathered into one
 * site.
 */
import { expect, test } from 'vitest'
import { sitesOf } from './sites'

test('places at one spot make one site, named after the building', () => {
  const at = (lat: number, lng: number) => ({ coords: { lat, lng } })
  const sites = sitesOf([
    { id: 12, name: 'Floor 2', pids: [1], floorplanid: 52, ...at(51.5, 0) },
    { id: 1, name: 'Harbour House', floorplanid: 50, ...at(51.5, 0) },
    // Written one behind the other, their coordinates would look alike.
    { id: 2, name: 'West', ...at(1.5, 12.3) },
    { id: 3, name: 'East', ...at(1.51, 2.3) },
    { id: 4, name: 'Unmapped' },
    { id: 41, name: 'Its floor', pids: [4], floorplanid: 54 },
    { id: 5, name: 'Lost', ...at(0, 0) },
  ])
  // Floor 12 comes first, but its parent 1 gives the site its id and plan. Site 4 has no plan of
  // its own and takes 54 from its floor.
  expect(sites.map(({ id, floorplanId }) => [id, floorplanId])).toEqual([
    [1, 50],
    [2, undefined],
    [3, undefined],
    [4, 54],
    [5, undefined],
  ])
  expect(sites.filter(({ position }) => !position).map(({ name }) => name)).toEqual([
    'Unmapped',
    'Lost',
  ])
})
