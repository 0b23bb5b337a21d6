import {
  buildMonthWeeks,
  getFirstDayOfWeek,
  lastDayOfMonth,
  shiftMonthStart,
} from '@/core/dates/calendar'
import type { WallClock } from '@/core/dates/clocks'

/** The bookable months, starting at the first day of this week. */
export function bookableMonths(today: WallClock, years: number, weekStartDayIndex: number) {
  const firstDay = getFirstDayOfWeek(today, weekStartDayIndex)
  return Array.from({ length: 12 * years }, (_, index) => {
    const start = shiftMonthStart(firstDay, index)
    return { start, weeks: buildMonthWeeks(start, lastDayOfMonth(start), weekStartDayIndex) }
  })
}
