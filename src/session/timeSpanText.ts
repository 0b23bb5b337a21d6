import { formatTime } from '@/core/dates/formatTime'
import { useIntlStore } from './intlStore'

/** "09:30 – 11:00", by the device's clock. */
export function timeSpanText(start: Date, end: Date) {
  const { t } = useIntlStore()
  const pattern = t('culture.calendars.standard.patterns.t')
  const [startTime, endTime] = [formatTime(start, pattern), formatTime(end, pattern)]
  return t('mobile.time.start-and-end-time', { startTime, endTime })
}
