import { computed } from 'vue'
import type { CalendarStrings } from '@/session/calendarStrings'
import { useIntlStore } from '@/session/intlStore'

/** The calendar texts in the current language, with the caller's overrides. */
export function useCalendarStrings(own?: () => Partial<CalendarStrings> | undefined) {
  const intl = useIntlStore()
  return computed(() => ({ ...intl.calendarStrings, ...own?.() }))
}
