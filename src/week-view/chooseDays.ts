import { USER_STATUS } from '@/core/codes'
import { addDays } from '@/core/dates/calendar'
import type { WallClock } from '@/core/dates/clocks'
import type { DayStatus } from '@/core/records/people/dayStatus'

export function isDayOff(record: DayStatus | null | undefined) {
  return record?.status.length === 1 && record.status[0] === USER_STATUS.NOT_WORKING
}

/**
 * The next `count` working days from `first`. With `isBackwards`, a day off starts the range at the
 * working day before it. Undefined if there are too few within `reach` days.
 */
export function chooseDays(
  first: WallClock,
  count: number,
  {
    isOff,
    isBackwards,
    reach,
  }: { isOff: (day: WallClock) => boolean; isBackwards?: boolean; reach: number },
): WallClock[] | undefined {
  let start = 0
  if (isBackwards)
    while (isOff(addDays(first, start))) {
      if (--start < -reach) return undefined
    }
  const days: WallClock[] = []
  for (let step = start; days.length < count; step++) {
    if (step > reach) return undefined
    const day = addDays(first, step)
    if (!isOff(day)) days.push(day)
  }
  return days
}
