import { MIN_DATE } from '@/core/codes'
import { toServerIsoString, toZoneWallClock } from '@/core/dates/dates'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { useSettingsStore } from '@/organisation/settingsStore'

/**
 * Identifies an occurrence by its date in the reservation's time zone. Lists use the device's zone,
 * and with that date the server could pick the wrong day of a series.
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
