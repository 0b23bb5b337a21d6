import type { ColleagueBuilding } from '@/core/records/people/colleagueBuilding'

/** Pictures that a day shows. */
const MAX_RESULTS = 7

/** The chosen colleagues in a building, or in any of them. */
export function colleaguesIn(buildings: readonly ColleagueBuilding[], building?: number) {
  const there = building ? buildings.filter(({ locationid }) => locationid === building) : buildings
  /** Who is in several buildings counts once, with the first one. */
  const counts = new Map<number, number>()
  for (const { collabgroupid, count } of there.flatMap(({ groups }) => groups))
    if (!counts.has(collabgroupid)) counts.set(collabgroupid, count)
  return {
    counts,
    groups: [...counts.keys()],
    users: [...new Set(there.flatMap(({ users }) => users.map(Number)))],
    /** Of the building as a whole. */
    total: building ? (there[0]?.count ?? 0) : 0,
  }
}

/** Groups come first. With so many to a row, the button after them never stands in one alone. */
export function firstFaces(
  { groups, users }: { groups: number[]; users: number[] },
  perRow = MAX_RESULTS + 1,
) {
  const count = Math.min(MAX_RESULTS, groups.length + users.length)
  const limit = count && count % perRow === 0 ? count - 1 : count
  const shownGroups = groups.slice(0, limit)
  return { groups: shownGroups, users: users.slice(0, limit - shownGroups.length) }
}
