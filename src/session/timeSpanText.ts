import { addDays, startOfDay } from '@/core/dates/calendar'
import { formatTime } from '@/core/dates/formatTime'
import { useIntlStore } from './intlStore'

/** "09:30 – 11:00" in the device's zone, or the "all day" text for a whole day. */
export function timeSpanText(start: Date, end: Date) {
  const { t } = useIntlStore()
  const day = startOfDay(start)
  // Whole days end at midnight or a second before it.
  if (start.getTime() === day.getTime() && end.getTime() >= addDays(day, 1).getTime() - 60_000)
    return t('common.vx3calendar.all-day')
  const pattern = t('culture.calendars.standard.patterns.t')
  const [startTime, endTime] = [formatTime(start, pattern), formatTime(end, pattern)]
  return t('mobile.time.start-and-end-time', { startTime, endTime })
}
