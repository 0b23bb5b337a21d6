/*
 * Checks the pure functions behind the building list and the avatars, with small hand-made records
 * and without stores or a server.
 */
import { expect, test } from 'vitest'
import { activeBuildingOf } from '../activeBuilding'
import { colleaguesIn, firstFaces } from './colleaguesIn'
import { occupancyBand } from './occupancyBand'
import { buildingAbove, busiestBuildings, suggestBuildings } from './suggestBuildings'

// 19 % rounds down to range 0, the first fifth, while 20 % already starts the second. 120 % is
// capped at range 80, so it still fills five.
test.each([
  { percent: 19, filled: 1, percentage: 20 },
  { percent: 20, filled: 2, percentage: 40 },
  { percent: 80, filled: 5, percentage: 100 },
  { percent: 120, filled: 5, percentage: 100 },
])('$percent % is $filled of five', ({ percent, ...band }) => {
  expect(occupancyBand(percent, [])).toMatchObject(band)
})

test.each([
  { record: { buildingid: 12, buildingids: [12, 15] }, building: 12 },
  { record: { buildingid: 12, buildingids: [15] }, building: 15 },
  { record: { buildingid: 12, buildingids: [15] }, wasPicked: true, building: 12 },
  { record: { buildingid: null, buildingids: [] }, building: 7 },
])('a day with $record is spent in $building', ({ record, wasPicked, building }) => {
  const status = { date: '', status: [], explicit: true, ...record }
  expect(activeBuildingOf(status, 7, wasPicked)).toBe(building)
})

test('groups come before people, and whoever is in two buildings counts once', () => {
  const group = (collabgroupid: number, count: number) => ({ collabgroupid, count })
  const there = colleaguesIn([
    { locationid: 1, count: 5, users: [1, 2, 3, 4, 5], groups: [group(1, 4), group(2, 1)] },
    { locationid: 2, count: 1, users: [5, 6], groups: [group(1, 2), group(3, 1)] },
  ])
  expect(there.counts.get(1)).toBe(4)
  // Three groups and six users are cut to seven faces, so four users fit beside the groups. With
  // seven per row the limit drops to six and leaves three users; with five, 7 % 5 is 2 and nothing
  // is dropped.
  expect(firstFaces(there)).toEqual({ groups: [1, 2, 3], users: [1, 2, 3, 4] })
  // The "See all" button would be alone in the second row.
  expect(firstFaces(there, 7).users).toEqual([1, 2, 3])
  expect(firstFaces(there, 5).users).toEqual([1, 2, 3, 4])
})

test('the chosen building is offered first, then those of one’s own places', () => {
  const rows = Array.from({ length: 14 }, (_, index) => ({ locationid: 20 + index, count: index }))
  const base = busiestBuildings(rows, 5)
  // The preferred building takes one of the ten places, so only the nine busiest, 33 down to 25,
  // follow it.
  expect(base).toEqual([5, 33, 32, 31, 30, 29, 28, 27, 26, 25])
  // Having a place of one's own puts the rest in order of id instead of count; 30 isn't repeated.
  expect(suggestBuildings(base, [40], 30)).toEqual([30, 40, 5, 25, 26, 27, 28, 29, 31, 32, 33])
})

test('a desk belongs to the building above its floor, also where groups stand in a circle', () => {
  const floor = { id: 2, name: 'Floor', category: 2, pids: [3, 4] } as const
  const groups = [
    { ...floor, pids: [3, 4] },
    { id: 3, name: 'Wing', pids: [2] },
    { id: 4, name: 'House', category: 1 as const },
  ]
  // Floor leads to Wing and House, and Wing leads back to Floor; the walk still gets to House.
  expect(buildingAbove({ id: 1, name: 'Desk', pids: [2] }, groups)).toBe(4)
  expect(buildingAbove({ id: 1, name: 'Desk', pids: [3] }, groups.slice(1, 2))).toBeUndefined()
})
