import type { Directive } from 'vue'

type Handler = (isNear: boolean) => void

/** The margin around the viewport in pixels: enough to render content before it scrolls in. */
const NEAR = 1000

const handlers = new WeakMap<Element, Handler>()
// One for all elements.
let observer: IntersectionObserver | undefined

/**
 * Calls the handler with true when the element nears the viewport, and with false when it is far
 * from it and doesn't contain the focus.
 */
export const vWhenNear: Directive<HTMLElement, Handler> = {
  mounted(element, { value }) {
    observer ??= new IntersectionObserver(tell, { rootMargin: `${NEAR}px` })
    handlers.set(element, value)
    observer.observe(element)
  },
  updated: (element, { value }) => void handlers.set(element, value),
  beforeUnmount: (element) => observer?.unobserve(element),
}

function tell(entries: IntersectionObserverEntry[]) {
  for (const { target, isIntersecting } of entries)
    if (isIntersecting || !target.contains(document.activeElement))
      handlers.get(target)?.(isIntersecting)
}
