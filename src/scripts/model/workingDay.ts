import { addDays } from '@/core/dates/calendar'
import { bitwiseAnd } from './bitwiseAnd'

/** A bit mask of weekdays (Sunday 1 to Saturday 64), or a list of those bits, as strings. */
export type WorkingDays = string | readonly string[]

/**
 * The first working day on or after the date, at the same wall-clock time. Undefined if there is
 * none within `7 - taken` days.
 */
export function nextWorkingDay(date: Date, workingDays: WorkingDays, taken = 0): Date | undefined {
  for (let step = 0; step + taken < 7; step++) {
    const day = addDays(date, step)
    const bit = 2 ** day.getDay()
    const isWorkingDay =
      typeof workingDays === 'string'
        ? bitwiseAnd(parseInt(workingDays, 10) || 0, bit) !== 0
        : workingDays.includes(String(bit))
    if (isWorkingDay) return day
  }
  return undefined
}
