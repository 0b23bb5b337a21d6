/*
 * Puts the start and end of a reservation into words, in the language and time pattern of the
 * current user. Times are worded relative to a day, which is the agenda's day or the server's
 * today, and a reservation that fills that day gets a single text instead of two times.
 */
import { addDays } from '@/core/dates/calendar'
import { formatDate } from '@/core/dates/formatDate'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { useAgendaStore } from '@/reservations/day/agendaStore'
import { timeOnDay } from '@/reservations/day/timeOnDay'
import { useIntlStore } from '@/session/intlStore'
import { useServerClockStore } from '@/session/serverClockStore'

/** When a reservation begins and ends, by the device's clock. */
export function timeOf(
  { startdate, enddate }: Pick<ReservationOccurrence, 'startdate' | 'enddate'>,
  day = useAgendaStore().shownDate ?? useAgendaStore().selectedDate,
) {
  const { t } = useIntlStore()
  if (isAllDay({ startdate, enddate }, day)) return t('common.vx3calendar.all-day')
  const [startTime, endTime] = [startdate, enddate].map((date) => timeOnDay(date, day, t))
  return t('mobile.time.start-and-end-time', { startTime, endTime })
}

/**
 * The day must be given as its midnight. An end from 23:59:00 on counts as the whole day, and so
 * does a middle day of a longer reservation, which starts before it and ends after it.
 */
export function isAllDay(
  { startdate, enddate }: Pick<ReservationOccurrence, 'startdate' | 'enddate'>,
  day: Date,
) {
  // Whole days end at midnight or a second before it.
  return startdate <= day && enddate.getTime() >= addDays(day, 1).getTime() - 60_000
}

/** The time text of a running reservation, such as "Now – 11:00". */
export function timeLeftOf({ enddate }: ReservationOccurrence) {
  const { t } = useIntlStore()
  // Running reservations are measured against the server's today, not against the day chosen in
  // the agenda.
  const today = useServerClockStore().today_r_24h
  return t('mobile.time.now-and-end-time', { endTime: timeOnDay(enddate, today, t) })
}

export function startOf({ startdate }: ReservationOccurrence) {
  // The pattern is itself a translated text, so the format changes with the language.
  const pattern = useIntlStore().t('culture.calendars.standard.patterns.t')
  return formatDate(startdate, { pattern })
}
