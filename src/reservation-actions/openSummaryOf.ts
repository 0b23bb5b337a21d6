import type { OccurrenceRequest } from '@/core/endpoints/reservations'
import { mergeReservations } from '@/core/records/mergeReservations'
import { failureMessage } from '@/session/failureMessage'
import { useToastStore } from '@/ui/toasts/toastStore'
import { readOccurrence } from './loadOccurrence'
import { SUMMARY_SLIDE_UP, useReservationPanelsStore } from './reservationPanelsStore'
import type { RefreshPage } from './useActionRun'

let latest: symbol | undefined

/** Opens a reservation of which the page knows no more than its address. The newest wish wins. */
export async function openSummaryOf(address: OccurrenceRequest, refreshPage: RefreshPage) {
  const mine = (latest = Symbol())
  try {
    const reservation = await readOccurrence(address)
    if (mine !== latest) return
    useReservationPanelsStore().open(SUMMARY_SLIDE_UP, reservation, async () => {
      mergeReservations(reservation, await readOccurrence(address))
      await refreshPage()
    })
  } catch (error) {
    if (mine === latest) useToastStore().addMessage(failureMessage(error))
  }
}
