import { onScopeDispose } from 'vue'

/**
 * Adds a listener until the calling component or store is disposed. The first pages use this
 * instead of @vueuse/core, which would pull all that the app uses of it into their bundle.
 */
export function onPageEvent<Target extends Window | Document, Name extends string>(
  target: Target,
  name: Name,
  listener: (event: Name extends keyof WindowEventMap ? WindowEventMap[Name] : Event) => void,
  options?: AddEventListenerOptions,
) {
  target.addEventListener(name, listener as EventListener, options)
  onScopeDispose(() => target.removeEventListener(name, listener as EventListener))
}
