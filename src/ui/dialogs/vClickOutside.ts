import type { ObjectDirective } from 'vue'

type Handler = () => void
/** With `element`, clicks outside that element count instead. No handler, no effect. */
type Value = Handler | { handler: Handler; element?: HTMLElement | null } | undefined

const values = new WeakMap<HTMLElement, Value>()
const listeners = new WeakMap<HTMLElement, (event: MouseEvent) => void>()

/** Calls back on each click outside the element. */
export const vClickOutside: ObjectDirective<HTMLElement, Value> = {
  mounted(element, { value }) {
    values.set(element, value)
    const onClick = ({ target }: MouseEvent) => {
      const current = values.get(element)
      const { handler, element: watched } =
        typeof current === 'function' ? { handler: current } : { ...current }
      // Ignore a target that the click removed from the page: it may have been inside.
      if (!(target instanceof Node) || !target.isConnected) return
      if (!(watched ?? element).contains(target)) handler?.()
    }
    listeners.set(element, onClick)
    document.addEventListener('click', onClick)
  },
  updated(element, { value }) {
    values.set(element, value)
  },
  unmounted(element) {
    const onClick = listeners.get(element)
    if (onClick) document.removeEventListener('click', onClick)
  },
}
