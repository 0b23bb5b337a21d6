import { computed } from 'vue'
import { isSameDate } from '@/core/dates/calendar'
import { formatDate } from '@/core/dates/formatDate'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useIntlStore } from '@/session/intlStore'
import { useServerClockStore } from '@/session/serverClockStore'
import type { Booking } from './useBooking'

const LONGEST_NAME = 25

/** Display texts for the search criteria. */
export function useCriteriaTexts(booking: Booking) {
  const { t } = useIntlStore()
  const settings = useSettingsStore()
  const clock = useServerClockStore()
  const pattern = (name: string) => t(`culture.calendars.standard.patterns.${name}`)

  const what = computed(() => {
    if (booking.form) return truncateString(booking.form.menu ?? '', LONGEST_NAME)
    const ids = booking.filters.resourcetypefilter?.map(Number) ?? []
    const [type, ...others] = settings.resourceTypes.filter(({ id }) => ids.includes(id))
    if (!type) return t('outlookui.anything')
    if (others.length) return t('outlookui.resource-types', { total: others.length + 1 })
    return truncateString(type.name, LONGEST_NAME)
  })
  const whatAndWhere = computed(() => {
    const { summary } = booking.results ?? {}
    if (!summary) return what.value
    if (summary === t('outlookui.anything')) return `${what.value} ${t('outlookui.anywhere')}`
    return `${what.value} ${t('common.in')} ${summary}`
  })

  const times = computed(() => {
    const { startdate, enddate } = booking.reservation
    return {
      startTime: formatDate(startdate, { pattern: pattern('t') }),
      endTime: formatDate(enddate, { pattern: pattern('t') }),
    }
  })
  const time = computed(() => t('mobile.time.start-and-end-time', times.value))
  const dateAndTime = computed(() => {
    const { startdate } = booking.reservation
    const isToday = isSameDate(startdate, clock.today_r_24h)
    const date = isToday ? t('edit-res.today') : formatDate(startdate, { pattern: pattern('rd') })
    return t('mobile.time.date-start-and-end-time', { date, ...times.value })
  })
  const zone = computed(
    () =>
      settings.allTimezones.find(({ code }) => code === booking.reservation.timezone)
        ?.standardcode ?? '',
  )
  const people = computed(() => {
    const attendeesCount = booking.attendees.length
    const { capacityRange, seatingCapacity } = booking
    if (!capacityRange || !seatingCapacity)
      return t('mobile.attendees-count', { count: attendeesCount })
    return t('mobile.attendees-and-seating-capacity', {
      totalCount: attendeesCount + seatingCapacity,
      attendeesCount,
      seatingCapacity,
    })
  })

  return { whatAndWhere, time, dateAndTime, zone, people }
}

export function truncateString(text: string, max: number) {
  return text.length < max ? text : `${text.slice(0, max - 3)}...`
}
