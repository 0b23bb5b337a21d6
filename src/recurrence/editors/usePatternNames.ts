import { DAY_NAMES, MONTH_NAMES } from '@/core/dates/weekdays'
import { useIntlStore } from '@/session/intlStore'
import { ANY_DAY, weekdayCode } from '../pattern'

/** What can be chosen in "the second Tuesday of June". */
export function usePatternNames(recurrencetype: number) {
  const { t } = useIntlStore()
  const weeks = ['first', 'second', 'third', 'fourth', 'last'].map((name, index) => ({
    id: index + 1,
    name: t(`culture.calendars.standard.weeks.name.${name}`),
  }))
  const days = [1, 2, 3, 4, 5, 6, 0].map((weekday) => ({
    id: weekdayCode(recurrencetype, weekday),
    name: t(`edit-res.weekday.${DAY_NAMES[weekday]}`),
  }))
  const months = MONTH_NAMES.map((name, index) => ({
    id: index + 1,
    name: t(`culture.calendars.standard.months.names.${name}`),
  }))
  return { weeks, days: [...days, { id: ANY_DAY, name: t('edit-res.weekday.day') }], months }
}
