import { nextTick, watch } from 'vue'
import { useSlideUpNavigatorStore } from './slideUpNavigatorStore'

/** Calls `tell` after the next render once the name has left the panel stack. */
export function useWhenPopped(name: () => string | undefined, tell: () => void) {
  const navigator = useSlideUpNavigatorStore()
  const isOnStack = () => navigator.isAlreadyOnStack(name() ?? '')

  watch(isOnStack, async (isOn) => {
    if (isOn) return
    await nextTick()
    if (!isOnStack()) tell()
  })
}
