import { nextTick, type Directive } from 'vue'
import { optionsChanged } from './optionsChanged'

export interface AutoFocusOptions {
  /** If set, the element is focused again only when this value changes. */
  trigger?: unknown
  /** Defaults to true. */
  isAllowed?: boolean
  /** Waits for `nextTick` before focusing. */
  useNext?: boolean
}

const lastTriggers = new WeakMap<HTMLElement, unknown>()

function focus(element: HTMLElement, options: AutoFocusOptions = {}) {
  const { trigger, isAllowed = true, useNext } = options
  if (!isAllowed || (trigger && trigger === lastTriggers.get(element))) return
  lastTriggers.set(element, trigger || undefined)
  if (useNext) void nextTick(() => target(element).focus())
  else target(element).focus()
}

/** On a field component the directive gets the wrapper, so look for the input inside it. */
function target(element: HTMLElement) {
  if (element.tabIndex >= 0 || element.hasAttribute('tabindex')) return element
  return element.querySelector<HTMLElement>('input, select, textarea') ?? element
}

/** Puts the keyboard focus on the element when it appears, and again when an option changes. */
export const vAutoFocus: Directive<HTMLElement, AutoFocusOptions | undefined> = {
  mounted: (element, { value }) => focus(element, value),
  updated(element, { value, oldValue }) {
    if (optionsChanged(value, oldValue)) focus(element, value)
  },
}
