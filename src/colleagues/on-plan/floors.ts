import type { LocationRecord } from '@/core/records/places/location'

type Group = Pick<
  LocationRecord,
  'id' | 'name' | 'pids' | 'floorplanid' | 'directfloorplan' | 'floor' | 'displayorder'
>

/** The floors of a plan's building, highest first; empty if there is only one. */
export function siblingFloors<T extends Group>(groups: readonly T[], floorplanId?: number): T[] {
  // Zones share their floor's plan id; `directfloorplan` tells the floor from them.
  const shown = groups.find(
    ({ directfloorplan, floorplanid, pids }) =>
      directfloorplan && floorplanid === floorplanId && pids?.length,
  )
  const parent = shown?.pids?.[0]
  if (!shown || !parent) return []
  const siblings = groups.filter(
    (group) => group !== shown && group.directfloorplan && group.pids?.includes(parent),
  )
  if (!siblings.length) return []
  const floors = [shown, ...siblings]
  const orders = new Set(floors.map(({ displayorder }) => displayorder))
  return floors.toSorted((a, b) =>
    orders.size < floors.length ? b.id - a.id : (b.displayorder ?? 0) - (a.displayorder ?? 0),
  )
}

/** A floor's short label: its own number, or else its position from the bottom. */
export function floorNumber(floors: readonly Group[], floor?: Group) {
  return floor?.floor ?? floors.length - floors.findIndex((other) => other === floor)
}

/** The plan that a building opens with: its own, or else that of the first of its floors. */
export function planOfBuilding(groups: readonly Group[], building: number) {
  const own = groups.find(({ id }) => id === building)?.floorplanid
  if (own) return own
  return groups.find(({ floorplanid, pids }) => floorplanid && pids?.includes(building))
    ?.floorplanid
}
