import { onScopeDispose } from 'vue'

/**
 * Listens until the component or store that asked for it ends. What stands on the first pages uses
 * this in place of @vueuse/core, which would arrive whole with them.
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
