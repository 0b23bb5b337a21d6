import { addDays, isSameDate, startOfDay } from '@/core/dates/calendar'
import type { WallClock } from '@/core/dates/clocks'
import { formatDate } from '@/core/dates/formatDate'

/** When something begins or ends, as a list of that day says it: "14:00", and "4 May, 14:00" of another day. */
export function timeOnDay(date: WallClock, day: WallClock, t: (key: string) => string): string {
  const time = t('culture.calendars.standard.patterns.t')
  // The day still ends at midnight.
  const isEndOfDay = date.getTime() === startOfDay(addDays(day, 1)).getTime()
  const pattern =
    isEndOfDay || isSameDate(date, day)
      ? time
      : `${t('culture.calendars.standard.patterns.m2')} ${time}`
  // Between two times a line may break, within one it may not.
  return formatDate(date, { pattern }).replaceAll(' ', '\u00A0')
}
