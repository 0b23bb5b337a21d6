import { nextTick, type Directive } from 'vue'
import { inSlices } from '@/core/inSlices'

type Handler = (isNear: boolean) => void

/** Pixels outside the view: enough to draw something before one has scrolled to it. */
const NEAR = 1000

const handlers = new WeakMap<Element, Handler>()
/** What has yet to be told. */
const news = new Map<Element, boolean>()
let running: Promise<unknown> | undefined
// One for all elements, since a page may watch thousands.
let observer: IntersectionObserver | undefined

/**
 * Tells when the element comes near the view, and when it is far again and nobody's focus is in it.
 * A jump brings many near at once: they are told one by one, with what each of them draws.
 */
export const vWhenNear: Directive<HTMLElement, Handler> = {
  mounted(element, { value }) {
    observer ??= new IntersectionObserver(note, { rootMargin: `${NEAR}px` })
    handlers.set(element, value)
    observer.observe(element)
  },
  updated: (element, { value }) => void handlers.set(element, value),
  beforeUnmount(element) {
    observer?.unobserve(element)
    handlers.delete(element)
  },
}

function note(entries: IntersectionObserverEntry[]) {
  for (const { target, isIntersecting } of entries) news.set(target, isIntersecting)
  // A run that is under way finds them, too.
  running ??= inSlices(news, tell).finally(() => (running = undefined))
}

async function tell([element, isNear]: [Element, boolean]) {
  news.delete(element)
  if (!isNear && element.contains(document.activeElement)) return
  handlers.get(element)?.(isNear)
  await nextTick()
}
