import { isSameDate } from '@/core/dates/calendar'
import type { WallClock } from '@/core/dates/clocks'
import { calculateAvailableIntervals } from '@/core/dates/timeSlots'
import { minutesBetween, plusMinutes } from '@/core/dates/wallMinutes'
import type { LocationAvailability } from '@/core/records/places/locationSearch'
import type { Times } from '../draft/movedTimes'

/** Preparation and clean-up times, in minutes. */
export interface Margins {
  preparation: number
  cleanup: number
}

/** From the start of preparation to the end of that day; undefined if it runs into the next day. */
export function restOfDay({ start, end }: Times, { preparation, cleanup }: Margins) {
  const from = plusMinutes(start, -preparation)
  if (!isSameDate(from, plusMinutes(end, cleanup))) return undefined
  return { from, to: new Date(new Date(from).setHours(23, 59, 59, 999)) }
}

/** The first free slot of the same length, plus margins, after one of the `taken` spans. */
export function nextFreeTime(
  times: Times,
  { preparation, cleanup }: Margins,
  taken: readonly Pick<LocationAvailability, 'occurrenceprepstart' | 'occurrencecleanupend'>[],
): Times | undefined {
  const minutes = minutesBetween(times.start, times.end)
  for (const gap of calculateAvailableIntervals(taken)) {
    const start: WallClock = plusMinutes(gap.start, preparation)
    const end = plusMinutes(start, minutes)
    if (plusMinutes(end, cleanup) <= gap.end) return { start, end }
  }
  return undefined
}
