import { inject, onScopeDispose, provide, ref, type InjectionKey } from 'vue'

/** From the first tap of a double tap to the end of the second, in milliseconds. */
const DOUBLE_TAP = 400

const tapGuardKey: InjectionKey<() => void> = Symbol('tap guard')

/** Whether what a chat shows has only just changed, so that a tap was aimed at what stood there before. */
export function provideTapGuard() {
  const hasJustChanged = ref(false)
  let timer: ReturnType<typeof setTimeout> | undefined
  provide(tapGuardKey, () => {
    hasJustChanged.value = true
    clearTimeout(timer)
    timer = setTimeout(() => (hasJustChanged.value = false), DOUBLE_TAP)
  })
  onScopeDispose(() => clearTimeout(timer))
  return hasJustChanged
}

/** Call what this returns when other buttons appear: fingers and mice then miss them for a moment, keys don't. */
export function useTapGuard() {
  return inject(tapGuardKey, () => {})
}
