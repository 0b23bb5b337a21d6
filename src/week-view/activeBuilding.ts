import type { DayStatus } from '@/core/records/people/dayStatus'

/** The building in which somebody is on a day; without one, the one they mostly come to. */
export function activeBuildingOf(
  record: DayStatus | null,
  preferred: number | null,
  /** What the person has just picked counts more than where the reservations are. */
  wasPicked = false,
): number | undefined {
  if (!record) return undefined
  const { buildingid, buildingids = [] } = record
  if (wasPicked && buildingid) return buildingid
  return (buildingids.length === 1 && buildingids[0]) || buildingid || preferred || undefined
}
