import type { ObjectDirective } from 'vue'

interface ReturnFocus {
  /** What gets the focus, within the element before this one. */
  targetSelector?: string
  /** The ancestor whose neighbour is searched; the parent without it. */
  parentSelector?: string
  /** The ancestor that is searched when there is nothing before this one. */
  fallbackParentSelector?: string
  fallBackSelector?: string
}

const targets = new WeakMap<HTMLElement, HTMLElement | null>()

/** Gives the focus to a button nearby when the element that held it is removed. */
export const vReturnFocusOnRemove: ObjectDirective<HTMLElement, ReturnFocus | undefined> = {
  // Found now, since the neighbours may have changed since it was drawn.
  beforeUnmount(element, { value = {} }) {
    const { targetSelector = 'button', parentSelector } = value
    const { fallbackParentSelector, fallBackSelector = 'button' } = value
    const start = parentSelector ? element.closest(parentSelector) : element.parentElement
    const before = start?.previousElementSibling?.querySelector<HTMLElement>(targetSelector)
    const around = fallbackParentSelector ? element.closest(fallbackParentSelector) : null
    targets.set(element, before ?? around?.querySelector<HTMLElement>(fallBackSelector) ?? null)
  },
  unmounted(element) {
    if (document.activeElement === document.body) targets.get(element)?.focus()
  },
}
