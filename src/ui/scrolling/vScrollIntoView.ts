import type { Directive } from 'vue'
import { optionsChanged } from '../keyboard/optionsChanged'

interface ScrollIntoViewOptions {
  /** Must be true for any scrolling to happen. */
  isAllowed?: boolean
  inline?: ScrollLogicalPosition
  block?: ScrollLogicalPosition
  /** Doesn't scroll if the element is fully visible in its offset parent. */
  ifNeeded?: boolean
  behavior?: ScrollBehavior
  /** With `ifNeeded`, scrolls no further than necessary. Defaults to true. */
  closestEdge?: boolean
}

function scroll(element: HTMLElement, options: ScrollIntoViewOptions = {}) {
  const { isAllowed, inline = 'start', ifNeeded, behavior = 'smooth', closestEdge = true } = options
  let { block = 'start' } = options
  if (!isAllowed) return
  const parent = element.offsetParent
  if (ifNeeded && parent) {
    const isAbove = element.offsetTop < parent.scrollTop
    const isBelow =
      element.offsetTop + element.offsetHeight > parent.scrollTop + parent.clientHeight
    if (!isAbove && !isBelow) return
    if (closestEdge) block = isAbove ? 'start' : 'end'
  }
  const isCalm = matchMedia('(prefers-reduced-motion: reduce)').matches
  element.scrollIntoView({ behavior: isCalm ? 'auto' : behavior, block, inline })
}

/** Brings the element into view when it appears, and again when an option changes. */
export const vScrollIntoView: Directive<HTMLElement, ScrollIntoViewOptions | undefined> = {
  mounted: (element, { value }) => scroll(element, value),
  updated(element, { value, oldValue }) {
    if (optionsChanged(value, oldValue)) scroll(element, value)
  },
}
