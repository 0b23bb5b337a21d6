import type { TimeSlot } from '@/core/dates/timeSlots'

/** The wanted slot if it is free, or else the next free slot of the same length. */
export function freeSlot(
  { startTime, endTime }: TimeSlot,
  taken: readonly { start: Date; end: Date }[],
): TimeSlot {
  if (!startTime || !endTime) return { startTime, endTime }
  const length = endTime.getTime() - startTime.getTime()
  let start = startTime.getTime()
  for (const hold of taken.toSorted((a, b) => a.start.getTime() - b.start.getTime())) {
    if (hold.start.getTime() >= start + length) break
    start = Math.max(start, hold.end.getTime())
  }
  return { startTime: new Date(start), endTime: new Date(start + length) }
}
