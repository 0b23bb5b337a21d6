import type { WallClock } from './clocks'
import { localAsUtc } from './dates'

/** By the clock, also in the night when that changes. */
export function plusMinutes(date: WallClock, minutes: number): WallClock {
  return new Date(new Date(date).setMinutes(date.getMinutes() + minutes))
}

/** By the clock, whatever the device's own clock does that night. */
export function minutesBetween(start: WallClock, end: WallClock): number {
  return (localAsUtc(end) - localAsUtc(start)) / 60_000
}
