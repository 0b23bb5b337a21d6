import type { Directive } from 'vue'

type Handler = (isNear: boolean) => void

/** Pixels outside the view: enough to draw something before one has scrolled to it. */
const NEAR = 1000

const handlers = new WeakMap<Element, Handler>()
// One for all elements.
let observer: IntersectionObserver | undefined

/** Tells when the element comes near the view, and when it is far again and nobody's focus is in it. */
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
