import { addDays } from '@/core/dates/calendar'
import { bitwiseAnd } from './bitwiseAnd'

/** A mask of weekdays, Sunday 1 to Saturday 64, or a list of such bits as texts. */
export type WorkingDays = string | readonly string[]

/**
 * The first working day from that date on, at the same time by the clock. Nothing when seven steps,
 * less those already taken, find none.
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
