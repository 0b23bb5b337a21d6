import { computed } from 'vue'
import type { CalendarStrings } from '@/session/calendarStrings'
import { useIntlStore } from '@/session/intlStore'

/** The calendars' texts in the current language, with a caller's own laid over them. */
export function useCalendarStrings(own?: () => Partial<CalendarStrings> | undefined) {
  const intl = useIntlStore()
  return computed(() => ({ ...intl.calendarStrings, ...own?.() }))
}
