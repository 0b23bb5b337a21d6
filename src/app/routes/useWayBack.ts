import { onUnmounted } from 'vue'
import { useRouter } from 'vue-router'
import { closeOverPage } from '@/ui/dialogs/overlayLayers'

/**
 * Makes the browser's Back close an open overlay first. A sign-in page in the history is replaced
 * by the current page, so Back stays there once, and the next Back can leave the application.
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
