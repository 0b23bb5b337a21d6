import { addDays, isSameDate, startOfDay } from '@/core/dates/calendar'
import type { WallClock } from '@/core/dates/clocks'
import { formatDate } from '@/core/dates/formatDate'

/** Formats a time for the list of `day`: "14:00", or "4 May, 14:00" if it is on another day. */
export function timeOnDay(date: WallClock, day: WallClock, t: (key: string) => string): string {
  const time = t('culture.calendars.standard.patterns.t')
  // The following midnight counts as part of the day.
  const isEndOfDay = date.getTime() === startOfDay(addDays(day, 1)).getTime()
  const pattern =
    isEndOfDay || isSameDate(date, day)
      ? time
      : `${t('culture.calendars.standard.patterns.m2')} ${time}`
  // Non-breaking spaces: a line may wrap between two times, but not within one.
  return formatDate(date, { pattern }).replaceAll(' ', '\u00A0')
}
