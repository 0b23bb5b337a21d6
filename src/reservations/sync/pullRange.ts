import { dayDifference } from '@/core/dates/calendar'
import type { WallClock } from '@/core/dates/clocks'
import { convertASPNETtoDate } from '@/core/dates/dates'

/** How many days there are from the stamp of the last answer to the last day on screen. */
export function pullRange(transDate: string, lastDay: WallClock): number {
  // Around midnight the stamp's day is another one by UTC than by the device's clock. The earlier one
  // counts, so that no day on screen is left out.
  const [byUtc, byDevice] = [false, true].map((utc) =>
    dayDifference(convertASPNETtoDate(transDate, utc), lastDay),
  )
  return Math.max(0, byUtc ?? 0, byDevice ?? 0) + 1
}
