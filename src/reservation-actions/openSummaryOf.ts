import type { OccurrenceRequest } from '@/core/endpoints/reservations'
import { noteWish } from '@/core/navigation'
import { mergeReservations } from '@/core/records/reservations/mergeReservations'
import { failureMessage } from '@/session/failureMessage'
import { useToastStore } from '@/ui/toasts/toastStore'
import { readOccurrence } from './loadOccurrence'
import { SUMMARY_SLIDE_UP, useReservationPanelsStore } from './reservationPanelsStore'
import type { RefreshPage } from './useActionRun'

/** Loads a reservation by id and date and opens its summary. The latest call wins. */
export async function openSummaryOf(address: OccurrenceRequest, refreshPage: RefreshPage) {
  const isStillWanted = noteWish()
  try {
    const reservation = await readOccurrence(address)
    if (!isStillWanted()) return
    useReservationPanelsStore().open(SUMMARY_SLIDE_UP, reservation, async () => {
      mergeReservations(reservation, await readOccurrence(address))
      await refreshPage()
    })
  } catch (error) {
    if (isStillWanted()) useToastStore().addMessage(failureMessage(error))
  }
}
