import { ref } from 'vue'
import { isLoginRequired } from '@/core/server/transport'
import { failureMessage } from '@/session/failureMessage'
import { useIntlStore } from '@/session/intlStore'
import { useOperationHandlerStore } from '@/ui/operations/operationHandlerStore'
import { useSlideUpNavigatorStore } from '@/ui/panels/slideUpNavigatorStore'
import { useToastStore } from '@/ui/toasts/toastStore'

/** Reloads the data of the page that shows the reservation. */
export type RefreshPage = () => unknown

/** Runs actions from buttons, one at a time, and then refreshes what they may have changed. */
export function useActionRun(refreshPage: RefreshPage) {
  const isRunning = ref(false)

  async function run<Outcome>(action?: () => Promise<Outcome>) {
    if (isRunning.value) return undefined
    isRunning.value = true
    try {
      const outcome = await action?.()
      if (outcome === 'done') await Promise.resolve(refreshPage()).catch(tellStale)
      // The failure was already shown. Refresh anyway: maybe only the response was lost.
      if (outcome === 'cancelled') await Promise.resolve(refreshPage()).catch(console.error)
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

/** The action succeeded but the refresh failed: closes the outdated panels and reports it. */
function tellStale(error: unknown) {
  if (isLoginRequired(error)) return
  const { t } = useIntlStore()
  useSlideUpNavigatorStore().popAll()
  useOperationHandlerStore().failOperation({
    title: t('mobile.reload-reservation-data-fail'),
    errorObj: error,
    buttons: [{ buttonText: t('common.close') }],
  })
}
