import { onScopeDispose, ref, shallowRef, watch } from 'vue'
import { getReservationSummary } from '@/core/endpoints/reservations'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { occurrenceKey } from '@/reservation-actions/occurrenceKey'
import { useReservationSummaryStore } from '@/reservation-actions/reservationSummaryStore'
import { listKey } from '@/reservations/day/agendaStore'
import { useSyncDataStore } from '@/reservations/sync/syncDataStore'
import { useIntlStore } from '@/session/intlStore'
import { prepareReservationSummaryHtml } from './prepareReservationSummaryHtml'

/**
 * The server's HTML summary of the shown reservation. Reloads when another reservation is shown, or
 * when this one may have changed.
 */
export function useSummaryHtml(shown: () => ReservationOccurrence | null | undefined) {
  /** Empty until the current reservation's summary has loaded. */
  const html = ref('')
  const state = ref<'loading' | 'loaded' | 'failed'>('loading')
  const error = shallowRef<unknown>()
  let latest = 0

  /** Keeps the old HTML on screen while loading. */
  async function reload() {
    const mine = ++latest
    const reservation = shown()
    if (!reservation) return
    state.value = 'loading'
    try {
      const { metaData } = await getReservationSummary(occurrenceKey(reservation))
      const text = await prepareReservationSummaryHtml(
        metaData?.htmloutput ?? '',
        useIntlStore().reservationSummaryStrings,
      )
      if (mine !== latest) return
      html.value = text
      state.value = text ? 'loaded' : 'failed'
      error.value = undefined
    } catch (reason) {
      if (mine !== latest) return
      state.value = 'failed'
      error.value = reason
    }
  }

  watch(
    () => {
      const reservation = shown()
      return reservation && listKey(reservation)
    },
    () => {
      html.value = ''
      void reload()
    },
    { immediate: true },
  )

  const actions = useReservationSummaryStore()
  const sync = useSyncDataStore()
  watch([() => actions.changes, () => sync.reservationsUpdated], reload)
  onScopeDispose(() => latest++)

  return { html, state, error, reload }
}
