import { MIN_DATE } from '@/core/codes'
import { toServerIsoString, toZoneWallClock } from '@/core/dates/dates'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { useSettingsStore } from '@/organisation/settingsStore'

/**
 * Names an occurrence by the clocks of the reservation's zone. Lists show the device's, by which
 * the server could take the next day of a series for this one.
 */
export function occurrenceKey(reservation: ReservationOccurrence) {
  const { id, occurrencedate, utcoccurrencedate, timezone } = reservation
  const zone = useSettingsStore().tz_map[timezone ?? '']
  const isSeries = !occurrencedate || toServerIsoString(occurrencedate) === MIN_DATE
  const isNamed = isSeries || !utcoccurrencedate || !zone
  return {
    reservationId: id,
    occurrenceDate: isNamed ? occurrencedate : toZoneWallClock(utcoccurrencedate, zone),
  }
}
