/*
 * Looks up places in small lists of locations to check how far getLocationHierarchy climbs through
 * the parents.
 */
import { expect, test } from 'vitest'
import type { LocationRecord } from '@/core/records/places/location'
import { getLocationHierarchy } from './locationHierarchy'

const building: LocationRecord = { id: 1, name: 'North', category: 1 }
const floor: LocationRecord = { id: 2, name: 'First', category: 2, pids: [1] }
const zone: LocationRecord = { id: 3, name: 'Quiet', category: 3, pids: [2, 1] }
/**
 * The nearest parent stands first in pids. The desk has no category and so ends up as
 * otherPlaceMark.
 */
const desk: LocationRecord = { id: 4, name: 'Desk', pids: [3, 2, 1] }

test('finds the zone, floor and building of a place', () => {
  const all = [desk, floor, zone, building]
  // Sits directly in the building, so the result has neither zone nor floor.
  const low = { ...desk, pids: [1] }
  const cases = [
    [{ locationid: '4' }, all, { otherPlaceMark: desk, zone, floor, building }],
    [{ locationid: 3 }, all, { zone, floor, building }],
    [{}, all, {}],
    [{ locationid: 2 }, [floor], { floor }],
    [{ locationid: 4 }, [low, building], { otherPlaceMark: low, building }],
  ] as const
  for (const [entry, locations, hierarchy] of cases)
    expect(getLocationHierarchy(entry, locations)).toEqual(hierarchy)
})
