/*
 * Calls a function when an element, or another target named in the options, is scrolled. A WeakMap
 * keeps one record per element, and the listener reads its options from there, so a re-render can
 * swap them without attaching anew. Only a change of target removes the old listener and starts
 * another.
 */
import type { Directive } from 'vue'

type Callback = (event: Event) => void

interface ScrollOptions {
  callback?: Callback
  /** What to follow in place of the element itself. */
  element?: EventTarget | null
  /** At most one call in 200 ms. */
  allowThrottle?: boolean
}

interface Followed {
  options: ScrollOptions
  target: EventTarget
  stop: () => void
}

const attached = new WeakMap<HTMLElement, Followed>()

function read(value: Callback | ScrollOptions | undefined): ScrollOptions {
  return typeof value === 'function' ? { callback: value } : (value ?? {})
}

function start(own: HTMLElement, options: ScrollOptions) {
  const target = options.element ?? own
  const state = { options, target, stop: () => target.removeEventListener('scroll', follow) }
  let quietUntil = 0

  function follow(event: Event) {
    const { callback, allowThrottle } = state.options
    if (allowThrottle && event.timeStamp < quietUntil) return
    // With `allowThrottle`, a call at 1000 ms drops the events before 1200 ms; they aren't
    // delivered later.
    quietUntil = event.timeStamp + 200
    callback?.(event)
  }

  target.addEventListener('scroll', follow, { passive: true })
  attached.set(own, state)
}

/** Follows the scrolling of the element, or of another one. */
export const vOnScroll: Directive<HTMLElement, Callback | ScrollOptions | undefined> = {
  mounted: (element, { value }) => start(element, read(value)),
  updated(element, { value }) {
    const state = attached.get(element)
    const options = read(value)
    // Keeping the listener also keeps its `quietUntil`, so a re-render doesn't cut the pause
    // short.
    if (state?.target === (options.element ?? element)) {
      state.options = options
      return
    }
    state?.stop()
    start(element, options)
  },
  beforeUnmount: (element) => attached.get(element)?.stop(),
}
