import type { ObjectDirective } from 'vue'

interface ReturnFocus {
  /** The element to focus, within the previous sibling of the `parentSelector` ancestor. */
  targetSelector?: string
  /** The ancestor whose previous sibling is searched. Defaults to the parent. */
  parentSelector?: string
  /** The ancestor to search when the previous sibling has no match. */
  fallbackParentSelector?: string
  fallBackSelector?: string
}

const targets = new WeakMap<HTMLElement, HTMLElement | null>()

/** Gives the focus to a button nearby when the element that held it is removed. */
export const vReturnFocusOnRemove: ObjectDirective<HTMLElement, ReturnFocus | undefined> = {
  // Look up the target now, since the siblings may have changed since mounting.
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
