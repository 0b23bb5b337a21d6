import { startOfDay } from '@/core/dates/calendar'
import { convertDateToASPNET, toServerIsoString } from '@/core/dates/dates'
import type { SavedReservation } from '@/core/endpoints/reservationChanges'
import { loadReservationOccurrences } from '@/core/endpoints/reservations'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { delegateAuthHeader } from '@/core/server/transport'
import { ianaZone } from '@/profile/ianaZone'

/** By what it is found again. */
export type WantedReservation = Pick<
  ReservationOccurrence,
  'startdate' | 'enddate' | 'timezone' | 'subject' | 'locations'
>

/** The reservation that a save without an answer has left behind, if it has. */
export async function findSavedReservation(
  draft: WantedReservation,
): Promise<SavedReservation | undefined> {
  const { startdate, enddate, timezone } = draft
  const listed = await loadReservationOccurrences(
    {
      date: toServerIsoString(startOfDay(startdate)),
      range: 1,
      locationids: [],
      maxperday: 0,
      limitoverlaps: false,
      showonlymyreservations: true,
    },
    delegateAuthHeader(),
    [],
    ianaZone(timezone),
  )
  const saved = listed.find(
    (reservation) =>
      reservation.startdate.getTime() === startdate.getTime() &&
      reservation.enddate.getTime() === enddate.getTime() &&
      reservation.subject === draft.subject &&
      reservation.locations.length === draft.locations.length &&
      draft.locations.every((id) => reservation.locations.includes(id)),
  )
  if (!saved) return undefined
  return {
    id: saved.id,
    occurrence: {
      occurrenceDate: convertDateToASPNET(saved.occurrencedate),
      startDate: convertDateToASPNET(saved.startdate),
      endDate: convertDateToASPNET(saved.enddate),
      attendees: saved.attendees,
    },
  }
}
