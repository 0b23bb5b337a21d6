import type { LocationRecord } from '../records/places/location'

type Group = Pick<LocationRecord, 'id' | 'pids' | 'floorplanid' | 'directfloorplan'>

/**
 * The nearest group, from the given one upwards, that has a floor plan of its own. The search stops
 * at a group without any plan.
 */
export function findDirectFloorplan<T extends Group>(
  groups: readonly T[],
  id: number | undefined,
): T | undefined {
  const group = id ? groups.find((candidate) => candidate.id === id) : undefined
  if (!group?.floorplanid || group.directfloorplan) return group?.floorplanid ? group : undefined
  return findDirectFloorplan(groups, group.pids?.[0])
}

/** The group whose plan lies above a floor plan, such as the floor above a zone's plan. */
export function findParentFloorplan<T extends Group>(
  floorplanId: number | null | undefined,
  groups: readonly T[] | null | undefined,
): T | undefined {
  if (!floorplanId || !groups) return undefined
  const owner = groups.find((group) => group.floorplanid === floorplanId && group.directfloorplan)
  return owner && findDirectFloorplan(groups, owner.pids?.[0])
}
