import { nextRangeLower, nextRangeUpper } from '@/core/dates/timeSlots'

export interface Range {
  lower: Date
  upper: Date
}

/** The range after one end moved. If it reaches the other end, that moves to `duration` away. */
export function movedRange(range: Range, moved: Partial<Range>, duration: number): Range {
  const next = { ...range, ...moved }
  if (moved.lower) return { ...next, upper: nextRangeUpper(next, duration) }
  return { ...next, lower: nextRangeLower(next, duration) }
}

/** Another day at the same time of day. */
export function onDay(day: Date, time: Date): Date {
  return new Date(new Date(day).setHours(time.getHours(), time.getMinutes(), 0, 0))
}
