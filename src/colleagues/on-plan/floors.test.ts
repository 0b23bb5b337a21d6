/*
 * Checks the order of sibling floors and the choice of a building's plan on a small set of places.
 */
import { expect, test } from 'vitest'
import { planOfBuilding, siblingFloors } from './floors'

/**
 * A floor's plan id is 100 more than its own id: floor 11 has plan 111.
 */
const floor = (id: number, building: number, displayorder?: number) => ({
  id,
  name: `Floor ${id}`,
  pids: [building],
  floorplanid: 100 + id,
  directfloorplan: true,
  displayorder,
})
const groups = [
  { id: 1, name: 'Two floors' },
  floor(11, 1, 1),
  // It lies on the plan of its floor.
  { id: 111, name: 'Zone', pids: [11, 1], floorplanid: 111, directfloorplan: false },
  floor(12, 1, 2),
  { id: 2, name: 'One floor', floorplanid: 102, directfloorplan: true },
  floor(21, 2, 1),
  { id: 3, name: 'Unordered' },
  floor(31, 3, 0),
  floor(32, 3, 0),
  floor(33, 3, 5),
]

// Plan 131 lies in a building where two floors share order 0, so all three are sorted by id
// instead.
test.for([
  { plan: 111, floors: [12, 11] },
  { plan: 121, floors: [] },
  { plan: 131, floors: [33, 32, 31] },
  { plan: 102, floors: [] },
  { plan: undefined, floors: [] },
])('the floors beside plan $plan', ({ plan, floors }) => {
  expect(siblingFloors(groups, plan).map(({ id }) => id)).toEqual(floors)
})

// Building 1 has no plan and takes that of floor 11; building 4 doesn't exist.
test('a building opens with its own plan, else with that of its first floor', () => {
  expect([1, 2, 4].map((id) => planOfBuilding(groups, id))).toEqual([111, 102, undefined])
})
