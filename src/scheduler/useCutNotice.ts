import { onScopeDispose, watch } from 'vue'
import { useClipboardStore } from '@/reservations/clipboardStore'
import { useIntlStore } from '@/session/intlStore'
import { useToastStore } from '@/ui/toasts/toastStore'

/** Shows a toast for a cut, until it is pasted or replaced. A cut ends with the page. */
export function useCutNotice() {
  const clipboard = useClipboardStore()
  const toasts = useToastStore()

  watch(
    () => clipboard.isCut && clipboard.content,
    (cut, _, onCleanup) => {
      if (!cut) return
      const { t } = useIntlStore()
      // Remove the outdated "copied" toast, which would delay this one.
      const copied = t('mobile.action-done.copy')
      toasts.dismiss(toasts.toastsList.find(({ message }) => message === copied))
      toasts.addMessage(t('mobile.scheduler.cut'))
      const told = toasts.toastsList.at(-1)
      onCleanup(() => toasts.dismiss(told))
    },
  )
  onScopeDispose(() => {
    if (clipboard.isCut) clipboard.clear()
  })
}
