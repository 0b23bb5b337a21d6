import type { WallClock } from '@/core/dates/clocks'
import { toServerIsoString } from '@/core/dates/dates'
import { loadReservationOccurrences } from '@/core/endpoints/reservations'
import { filterReservationsWithinTheDay } from '@/core/records/reservations/reservation'
import { delegateAuthHeader } from '@/core/server/transport'
import { useSettingsStore } from '@/organisation/settingsStore'

/**
 * Loads the target user's reservations for a day, without those that reach into it only with their
 * preparation or clean-up time.
 */
export async function readOwnDay(date: WallClock) {
  const request = {
    locationids: [],
    range: 1,
    maxperday: 0,
    limitoverlaps: false,
    showonlymyreservations: true,
    date: toServerIsoString(date),
  }
  const reservations = await loadReservationOccurrences(
    request,
    delegateAuthHeader(),
    useSettingsStore().getFields(),
  )
  return filterReservationsWithinTheDay(reservations, date)
}
