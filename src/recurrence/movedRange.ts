import { nextRangeLower, nextRangeUpper } from '@/core/dates/timeSlots'

export interface Range {
  lower: Date
  upper: Date
}

/** The range after one end was moved. Where it crosses the other one, that gives way. */
export function movedRange(range: Range, moved: Partial<Range>, duration: number): Range {
  const next = { ...range, ...moved }
  if (moved.lower) return { ...next, upper: nextRangeUpper(next, duration) }
  return { ...next, lower: nextRangeLower(next, duration) }
}

/** Another day at the same time of day. */
export function onDay(day: Date, time: Date): Date {
  return new Date(new Date(day).setHours(time.getHours(), time.getMinutes(), 0, 0))
}
