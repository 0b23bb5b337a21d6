import { inject, onScopeDispose, provide, ref, type InjectionKey, type Ref } from 'vue'

/** From the first tap of a double tap to the end of the second, in milliseconds. */
const DOUBLE_TAP = 400

const tapGuardKey: InjectionKey<() => void> = Symbol('tap guard')
const hasJustChangedKey: InjectionKey<Ref<boolean>> = Symbol('has just changed')

/** Returns a flag that is true briefly after the content changed, while taps are to be ignored. */
export function provideTapGuard() {
  const hasJustChanged = ref(false)
  let timer: ReturnType<typeof setTimeout> | undefined
  provide(tapGuardKey, () => {
    hasJustChanged.value = true
    clearTimeout(timer)
    timer = setTimeout(() => (hasJustChanged.value = false), DOUBLE_TAP)
  })
  provide(hasJustChangedKey, hasJustChanged)
  onScopeDispose(() => clearTimeout(timer))
  return hasJustChanged
}

/** Returns a function to call when new buttons appear. It briefly blocks pointers, not keys. */
export function useTapGuard() {
  return inject(tapGuardKey, () => {})
}

/** Returns the flag of `provideTapGuard`, for the components inside the chat. */
export function useHasJustChanged() {
  return inject(hasJustChangedKey, ref(false))
}
