import type { DayStatus } from '@/core/records/people/dayStatus'

/** The user's building on a day; falls back to their preferred building. */
export function activeBuildingOf(
  record: DayStatus | null,
  preferred: number | null,
  /** The user has just picked a building, which then overrides that of the reservations. */
  wasPicked = false,
): number | undefined {
  if (!record) return undefined
  const { buildingid, buildingids = [] } = record
  if (wasPicked && buildingid) return buildingid
  return (buildingids.length === 1 && buildingids[0]) || buildingid || preferred || undefined
}
