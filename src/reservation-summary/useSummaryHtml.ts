import { ref, shallowRef, watch } from 'vue'
import { getReservationSummary } from '@/core/endpoints/reservations'
import type { ReservationOccurrence } from '@/core/records/reservation'
import { occurrenceKey } from '@/reservation-actions/occurrenceKey'
import { nightOf } from '@/reservations/agendaStore'

/** The server's text about the reservation on screen, read anew whenever that is another one. */
export function useSummaryHtml(shown: () => ReservationOccurrence | null | undefined) {
  /** Of no other reservation; empty until it is there. */
  const html = ref('')
  const state = ref<'loading' | 'loaded' | 'failed'>('loading')
  const error = shallowRef<unknown>()
  let latest = 0

  /** Also after an action, which may have changed the text; the former one stays meanwhile. */
  async function reload() {
    const mine = ++latest
    const reservation = shown()
    if (!reservation) return
    state.value = 'loading'
    try {
      const { metaData } = await getReservationSummary(occurrenceKey(reservation))
      if (mine !== latest) return
      html.value = metaData?.htmloutput ?? ''
      state.value = html.value ? 'loaded' : 'failed'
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
      return reservation && nightOf(reservation)
    },
    () => {
      html.value = ''
      void reload()
    },
    { immediate: true },
  )

  return { html, state, error, reload }
}
