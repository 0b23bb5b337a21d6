import type { WallClock } from './clocks'
import { localAsUtc } from './dates'

/** Adds wall-clock minutes, not elapsed ones; they differ across a daylight saving change. */
export function plusMinutes(date: WallClock, minutes: number): WallClock {
  return new Date(new Date(date).setMinutes(date.getMinutes() + minutes))
}

/** The difference in wall-clock minutes, ignoring the device's daylight saving changes. */
export function minutesBetween(start: WallClock, end: WallClock): number {
  return (localAsUtc(end) - localAsUtc(start)) / 60_000
}
