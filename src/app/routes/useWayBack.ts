import { onUnmounted } from 'vue'
import { useRouter } from 'vue-router'
import { closeOverPage } from '@/ui/dialogs/overlayLayers'

/**
 * The browser's way back first closes what lies over the page. At the sign-in pages, where nobody can
 * return to, it stays one more time, and then leaves the application.
 */
export function useWayBack() {
  const { beforeEach, options } = useRouter()
  let isWayBack = false
  const stopListening = options.history.listen((_to, _from, { direction }) => {
    isWayBack = direction === 'back'
  })
  const stopGuarding = beforeEach((to, from) => {
    const wasWayBack = isWayBack
    isWayBack = false
    if (!wasWayBack) return true
    if (closeOverPage()) return false
    return to.meta.signedIn ? true : { path: from.fullPath, replace: true }
  })
  onUnmounted(() => {
    stopListening()
    stopGuarding()
  })
}
