import { onUnmounted } from 'vue'
import { useRouter } from 'vue-router'
import { closeTopOverlay } from '@/ui/dialogs/useOverlay'

/** The browser's way back first closes what lies over the page. */
export function useWayBack() {
  const { beforeEach, options } = useRouter()
  let isWayBack = false
  const stopListening = options.history.listen((_to, _from, { direction }) => {
    isWayBack = direction === 'back'
  })
  const stopGuarding = beforeEach(() => {
    const closes = isWayBack && closeTopOverlay()
    isWayBack = false
    return !closes
  })
  onUnmounted(() => {
    stopListening()
    stopGuarding()
  })
}
