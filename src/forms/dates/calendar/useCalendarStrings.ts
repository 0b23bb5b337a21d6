import { computed } from 'vue'
import { calendarStrings, type CalendarStrings } from '@/session/calendarStrings'
import { useIntlStore } from '@/session/intlStore'

/** The calendars' texts in the current language, with a caller's own laid over them. */
export function useCalendarStrings(own?: () => Partial<CalendarStrings> | undefined) {
  const intl = useIntlStore()
  const standard = computed(() => calendarStrings(intl.t))
  return computed(() => ({ ...standard.value, ...own?.() }))
}
