import { watch } from 'vue'
import { COOKIE_DURATION } from '@/core/firstCodes'
import { getUserProfile } from '@/core/endpoints/preferences'
import { readLogin } from '@/core/endpoints/signIn'
import { onPageEvent } from '@/core/onPageEvent'
import { useIntlStore } from '@/session/intlStore'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { personKey } from '@/session/sign-in/personKey'
import { useUndone } from '@/session/undone'
import { useToastStore } from '@/ui/toasts/toastStore'
import { useAppMobileStore } from './start-up/appMobileStore'

/**
 * Checks the session when this tab comes to the front, since another tab may have ended it. After
 * the next sign-in, shows a toast about any action that the ended session interrupted.
 */
export function useLoginCheck() {
  const app = useAppMobileStore()
  const authkit = useAuthkitStore()
  const takeUndone = useUndone()
  let isChecking = false

  async function check() {
    if (isChecking || document.hidden || !app.hasOpened) return
    isChecking = true
    await checkSession().catch(() => {})
    isChecking = false
  }

  async function checkSession() {
    // Any request will do: the transport opens the sign-in if the session has ended.
    await getUserProfile()
    if (authkit.token) return
    // Without a token the server goes by the browser's cookie, which may be somebody else's by now.
    const login = await readLogin({ cookieduration: COOKIE_DURATION.SHORT })
    const isOther = typeof login === 'object' && personKey(login) !== personKey(authkit.authData)
    if (isOther) authkit.loginRequired()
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
