import { formatDate } from '@/core/dates/formatDate'
import { useIntlStore } from '@/session/intlStore'
import { readServerDay } from '../../serverDay'

/** Formats the answers that are shown as plain text. */
export function useAnswerText() {
  const { t } = useIntlStore()

  const day = (value: unknown) =>
    formatDate(readServerDay(value), { pattern: t('culture.calendars.standard.patterns.rd') })

  const texts: Record<string, ((value: unknown) => string) | undefined> = {
    date: day,
    dateRangeWeek(value) {
      const { startDate, endDate } = (value ?? {}) as { startDate?: unknown; endDate?: unknown }
      if (!startDate || !endDate) return day(value)
      return `${day(startDate)} ${t('common.dash')} ${day(endDate)}`
    },
    durationMinutes: (value) => `${String(value)} ${t('common.minutes')}`,
    ready: (value) => (value === true ? t('orvanta.modules.chat.search.yes') : ''),
    confirm: (value) => (value === true ? t('orvanta.modules.chat.confirm.yes') : ''),
    customFields: () => t('orvanta.modules.chat.questions-answered'),
  }

  return (dataType: string | undefined, value: unknown) => texts[dataType ?? '']?.(value) ?? ''
}
