/*
 * Checks a reservation's start and end against a form's work periods, with the current time taken
 * by the clock of the reservation's own zone.
 */
import { toZoneWallClock } from '@/core/dates/dates'
import { matchesWorkPeriodsExactly } from '@/core/dates/timeSlots'
import type { BookingFormDefinition } from '@/core/records/bookingForm'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { ianaZone } from '@/profile/ianaZone'
import { useServerClockStore } from '@/session/serverClockStore'

/** Whether the form books by work periods and the reservation's times don't match them. */
export function isOutsideWorkPeriods(
  form: Pick<BookingFormDefinition, 'enableworkperiods' | 'workperiods'> | undefined,
  { startdate, enddate, timezone }: ReservationOccurrence,
): boolean {
  // Without a form, or with work periods switched off, there is nothing to match.
  if (!form?.enableworkperiods) return false
  const slot = { startTime: startdate, endTime: enddate }
  // In another zone it may already be another day.
  const now = toZoneWallClock(useServerClockStore().utcminute, ianaZone(timezone))
  return !matchesWorkPeriodsExactly(slot, form.workperiods, now)
}
