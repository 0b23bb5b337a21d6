import { computed } from 'vue'
import { CTA_TYPES } from '@/core/codes'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import {
  LOCATIONS_SLIDE_UP,
  useReservationPanelsStore,
} from '@/reservation-actions/reservationPanelsStore'
import { useReservationSummaryStore } from '@/reservation-actions/reservationSummaryStore'
import { useActionRun, type RefreshPage } from '@/reservation-actions/useActionRun'
import { useIntlStore } from '@/session/intlStore'
import { useServerClockStore } from '@/session/serverClockStore'

/** The primary button of the summary page and panel. */
export function useMainAction(
  reservation: () => ReservationOccurrence,
  { refreshPage, close }: { refreshPage: RefreshPage; close: () => unknown },
) {
  const summary = useReservationSummaryStore()
  const panels = useReservationPanelsStore()
  const { isRunning, run } = useActionRun(refreshPage)

  const cta = computed(() => {
    const { terminated, utcenddate, enddate } = reservation()
    const isOver = terminated || (utcenddate ?? (enddate as Date)) <= useServerClockStore().utcnow
    const wanted = panels.reservation === reservation() && panels.wanted
    if (wanted) return { type: undefined, text: wanted.text, fn: wanted.run }
    return isOver
      ? { type: CTA_TYPES.CLOSE, text: useIntlStore().t('common.close') }
      : summary.reservationMainCTA(reservation())
  })

  async function act() {
    const { fn, type } = cta.value
    if (fn) await run(fn)
    else if (type === CTA_TYPES.ATTENDANCE) panels.open(LOCATIONS_SLIDE_UP, reservation())
    else close()
  }

  return { cta, act, isRunning, run }
}
