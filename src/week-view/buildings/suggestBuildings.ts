import { LOCATION_CATEGORIES } from '@/core/codes'
import type { ColleagueBuilding } from '@/core/records/people/colleagueBuilding'
import type { LocationRecord } from '@/core/records/places/location'

/** Buildings per page of the list. */
export const ITEMS_PER_PAGE = 10

/** The preferred building, then those with the most chosen colleagues. */
export function busiestBuildings(
  buildings: readonly Pick<ColleagueBuilding, 'locationid' | 'count'>[],
  preferred: number | null,
): number[] {
  const busiest = buildings
    .filter(({ locationid }) => locationid)
    .toSorted((a, b) => b.count - a.count)
    .map(({ locationid }) => locationid)
  return [...new Set([...(preferred ? [preferred] : []), ...busiest])].slice(0, ITEMS_PER_PAGE)
}

/** The selected building first, then those of the user's own places, then the rest. */
export function suggestBuildings(base: readonly number[], own: readonly number[], chosen?: number) {
  const others = own.length ? base.toSorted((a, b) => a - b) : base
  return [...new Set([...(chosen ? [chosen] : []), ...own, ...others])]
}

/** The id of the nearest building that contains the place, or its own if it is a building. */
export function buildingAbove(
  place: LocationRecord,
  groups: readonly LocationRecord[],
): number | undefined {
  const seen = new Set<number>()
  const queue = [place]
  for (const next of queue) {
    if (next.category === LOCATION_CATEGORIES.BUILDING) return next.id
    if (seen.has(next.id)) continue
    seen.add(next.id)
    for (const id of next.pids ?? []) queue.push(...groups.filter((group) => group.id === id))
  }
  return undefined
}
