import { dayDifference } from '@/core/dates/calendar'
import type { WallClock } from '@/core/dates/clocks'
import { convertASPNETtoDate } from '@/core/dates/dates'

/** The number of days from the last response's timestamp to the last day on screen, inclusive. */
export function pullRange(transDate: string, lastDay: WallClock): number {
  // Around midnight the timestamp's UTC day and local day differ. Use the earlier one, so that no
  // day on screen is left out.
  const [byUtc, byDevice] = [false, true].map((utc) =>
    dayDifference(convertASPNETtoDate(transDate, utc), lastDay),
  )
  return Math.max(0, byUtc ?? 0, byDevice ?? 0) + 1
}
