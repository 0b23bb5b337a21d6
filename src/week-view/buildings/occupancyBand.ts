import type { OccupancyBand } from '@/core/records/places/occupancy'

/** How full a building is, in fifths. */
export function occupancyBand(percent: number, settings: readonly OccupancyBand[]) {
  const range = Math.max(0, Math.min(80, Math.floor(percent / 20) * 20))
  return {
    /** Of five. */
    filled: range / 20 + 1,
    percentage: range + 20,
    look: settings.find((band) => band.range === range),
  }
}
