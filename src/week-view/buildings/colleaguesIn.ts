import type { ColleagueBuilding } from '@/core/records/people/colleagueBuilding'

/** The maximum number of avatars per day. */
const MAX_RESULTS = 7

/** The chosen colleagues in a building, or in any of them. */
export function colleaguesIn(buildings: readonly ColleagueBuilding[], building?: number) {
  const there = building ? buildings.filter(({ locationid }) => locationid === building) : buildings
  /** Member counts by group id. A group in several buildings gets the first one's count. */
  const counts = new Map<number, number>()
  for (const { collabgroupid, count } of there.flatMap(({ groups }) => groups))
    if (!counts.has(collabgroupid)) counts.set(collabgroupid, count)
  return {
    counts,
    groups: [...counts.keys()],
    users: [...new Set(there.flatMap(({ users }) => users.map(Number)))],
    /** The building's colleague count; 0 if no building is given. */
    total: building ? (there[0]?.count ?? 0) : 0,
  }
}

/** The avatars to show, groups first. Drops one if "See all" would be alone in its row. */
export function firstFaces(
  { groups, users }: { groups: number[]; users: number[] },
  perRow = MAX_RESULTS + 1,
) {
  const count = Math.min(MAX_RESULTS, groups.length + users.length)
  const limit = count && count % perRow === 0 ? count - 1 : count
  const shownGroups = groups.slice(0, limit)
  return { groups: shownGroups, users: users.slice(0, limit - shownGroups.length) }
}
