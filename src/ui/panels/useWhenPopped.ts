import { nextTick, watch } from 'vue'
import { useSlideUpNavigatorStore } from './slideUpNavigatorStore'

/** Tells, after the next rendering, that the name was on the stack of panels and has left it. */
export function useWhenPopped(name: () => string | undefined, tell: () => void) {
  const navigator = useSlideUpNavigatorStore()
  const isOnStack = () => navigator.isAlreadyOnStack(name() ?? '')

  watch(isOnStack, async (isOn) => {
    if (isOn) return
    await nextTick()
    if (!isOnStack()) tell()
  })
}
