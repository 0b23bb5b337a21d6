import { watch } from 'vue'
import { getUserProfile } from '@/core/endpoints/preferences'
import { onPageEvent } from '@/core/onPageEvent'
import { useIntlStore } from '@/session/intlStore'
import { useUndone } from '@/session/undone'
import { useToastStore } from '@/ui/toasts/toastStore'
import { useAppMobileStore } from './start-up/appMobileStore'

/**
 * Notices a login that has ended in another tab when this one comes to the front, and tells after the
 * next sign-in what an ended login has left undone.
 */
export function useLoginCheck() {
  const app = useAppMobileStore()
  const takeUndone = useUndone()
  let isChecking = false

  async function check() {
    if (isChecking || document.hidden || !app.hasOpened) return
    isChecking = true
    // Any read will do: the transport leads to the sign-in when the server asks for one.
    await getUserProfile().catch(() => {})
    isChecking = false
  }
  onPageEvent(document, 'visibilitychange', check)
  onPageEvent(window, 'focus', check)

  watch(
    () => app.hasOpened,
    (hasOpened) => {
      const failed = hasOpened && takeUndone()
      if (failed) useToastStore().addMessage(useIntlStore().t(failed))
    },
    { immediate: true },
  )
}
