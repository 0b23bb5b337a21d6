import { until } from '@vueuse/core'
import { ref } from 'vue'
import { useAgendaStore } from '@/reservations/agendaStore'
import { useReservationSummaryStore } from './reservationSummaryStore'

/** Runs actions from buttons, one at a time, and then shows the day as they have left it. */
export function useActionRun() {
  const isRunning = ref(false)

  async function run<Outcome>(action: () => Outcome) {
    if (isRunning.value) return undefined
    isRunning.value = true
    try {
      // The action before may still be reading what it has changed.
      const summary = useReservationSummaryStore()
      await until(() => summary.isLoadingState).toBe(false)
      const outcome = await action()
      // Failing that, the next pull brings it.
      await useAgendaStore().loadReservationOccurrences().catch(console.error)
      return outcome
    } finally {
      isRunning.value = false
    }
  }

  return { isRunning, run }
}
