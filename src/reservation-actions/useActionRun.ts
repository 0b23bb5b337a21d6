import { ref } from 'vue'
import { failureMessage } from '@/session/failureMessage'
import { useToastStore } from '@/ui/toasts/toastStore'

/** Reads again what shows the reservation. */
export type RefreshPage = () => unknown

/** Runs actions from buttons, one at a time, and then refreshes what they may have changed. */
export function useActionRun(refreshPage: RefreshPage) {
  const isRunning = ref(false)

  async function run<Outcome>(action?: () => Promise<Outcome>) {
    if (isRunning.value) return undefined
    isRunning.value = true
    try {
      const outcome = await action?.()
      // Also when it was given up after a failure: maybe only the answer was lost.
      if (outcome === 'done' || outcome === 'cancelled')
        // Failing that, the next pull brings it.
        await Promise.resolve(refreshPage()).catch(console.error)
      return outcome
    } catch (error) {
      useToastStore().addMessage(failureMessage(error))
      return undefined
    } finally {
      isRunning.value = false
    }
  }

  return { isRunning, run }
}
