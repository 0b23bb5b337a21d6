/*
 * Works on days away that are stored as millisecond timestamps. They are compared by calendar day,
 * and the given list is never changed.
 */
import { addDays, dayDifference, isSameDate, startOfDay } from '@/core/dates/calendar'

export interface DayRange {
  first: Date
  last: Date
}

/** Merges consecutive days into ranges, leaving out what is over by `now`. */
export function comingRanges(instants: readonly number[], now: Date): DayRange[] {
  const yesterday = addDays(now, -1).getTime()
  const ranges: DayRange[] = []
  for (const instant of instants.filter((day) => day > yesterday).toSorted((a, b) => a - b)) {
    const day = startOfDay(new Date(instant))
    const range = ranges.at(-1)
    // Sorting means that only the latest range can grow. A difference of 0 is a duplicate day, 1
    // the day after.
    if (range && dayDifference(range.last, day) <= 1) range.last = day
    else ranges.push({ first: day, last: day })
  }
  return ranges
}

export function withoutRange(instants: readonly number[], { first, last }: DayRange) {
  return instants.filter((instant) => {
    const day = startOfDay(new Date(instant))
    return day < first || day > last
  })
}

export function toggleDay(instants: readonly number[], day: Date) {
  const others = instants.filter((instant) => !isSameDate(new Date(instant), day))
  // If nothing was filtered out, the day wasn't there and is added.
  return others.length < instants.length ? others : [...instants, startOfDay(day).getTime()]
}
