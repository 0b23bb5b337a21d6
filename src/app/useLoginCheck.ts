import { watch } from 'vue'
import { getUserProfile } from '@/core/endpoints/preferences'
import { onPageEvent } from '@/core/onPageEvent'
import { useIntlStore } from '@/session/intlStore'
import { useUndone } from '@/session/undone'
import { useToastStore } from '@/ui/toasts/toastStore'
import { useAppMobileStore } from './start-up/appMobileStore'

/**
 * Checks the session when this tab comes to the front, since another tab may have ended it. After
 * the next sign-in, shows a toast about any action that the ended session interrupted.
 */
export function useLoginCheck() {
  const app = useAppMobileStore()
  const takeUndone = useUndone()
  let isChecking = false

  async function check() {
    if (isChecking || document.hidden || !app.hasOpened) return
    isChecking = true
    // Any request will do: the transport opens the sign-in if the session has ended.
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
