/*
 * Checks the climb from a plan's owner through its direct parents to the next group with a plan of
 * its own.
 */
import { expect, test } from 'vitest'
import { findParentFloorplan } from './parentFloorplan'

const building = { id: 1, pids: [], floorplanid: 10, directfloorplan: true }
const floor = { id: 2, pids: [1], floorplanid: 20, directfloorplan: true }
const zone = { id: 3, pids: [2, 1], floorplanid: 30, directfloorplan: true }

test('goes up to the next plan of its own', () => {
  expect(findParentFloorplan(30, [building, floor, zone])).toBe(floor)
  const shared = { ...floor, floorplanid: 10, directfloorplan: false }
  expect(findParentFloorplan(30, [building, shared, zone])).toBe(building)
})

test('ends where there is none', () => {
  expect(findParentFloorplan(10, [building])).toBeUndefined()
  // A plan id of 0 means no plan, so the search stops at the floor and never reaches the building.
  expect(findParentFloorplan(30, [building, { ...floor, floorplanid: 0 }, zone])).toBeUndefined()
  expect(findParentFloorplan(null, [building])).toBeUndefined()
})
