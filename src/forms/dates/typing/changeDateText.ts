import { formatDate } from '@/core/dates/formatDate'
import { useIntlStore } from '@/session/intlStore'

/** The accessible name of a date picker's button. */
export function changeDateText(day: Date | null): string {
  const { t } = useIntlStore()
  if (!day) return t('outlookui.calendar.select-date')
  const pattern = t('culture.calendars.standard.patterns.D')
  return t('outlookui.calendar.change-date', { date: formatDate(day, { pattern }) })
}
