import { watch } from 'vue'
import { currentRouteName, go, recognise } from '@/core/navigation'
import { useAuthkitStore } from '@/session/authkitStore'

/** Leads from the sign-in pages to where the person was, or wanted to go. */
export function openFirstPage() {
  watch(
    () => useAuthkitStore().isUnauthenticated,
    async (isUnauthenticated) => {
      if (isUnauthenticated || /^(authenticated|orvanta)/.test(currentRouteName())) return
      const link = localStorage.getItem('app_url_open') ?? ''
      localStorage.removeItem('app_url_open')
      await go(recognise(link) ?? '/').catch(console.error)
    },
  )
}
