/*
 * Parses a reservation's start and end and formats them as a day and a time for display.
 */
import { timeOf } from '@/agenda/cards/timeOf'
import { startOfDay } from '@/core/dates/calendar'
import { parseServerDate } from '@/core/dates/dates'
import { formatDate } from '@/core/dates/formatDate'
import type { ReservationRecord } from '@/core/records/reservations/reservation'
import { useIntlStore } from '@/session/intlStore'

/** A reservation's formatted day and time, in the record's own time zone. */
export function dayAndTime(reservation: ReservationRecord<string>) {
  const { t } = useIntlStore()
  const startdate = parseServerDate(reservation.startdate)
  const enddate = parseServerDate(reservation.enddate)
  // The day is that of the start alone, in a pattern looked up through the translations. The time
  // gets both ends, with the start's midnight as its reference.
  return {
    day: formatDate(startdate, { pattern: t('culture.calendars.standard.patterns.D') }),
    time: timeOf({ startdate, enddate }, startOfDay(startdate)),
  }
}
