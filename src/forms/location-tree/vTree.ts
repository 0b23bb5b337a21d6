import type { Directive } from 'vue'
import { treeKeyboardNavigation } from './treeKeyboardNavigation'

const stops = new WeakMap<HTMLElement, () => void>()

function start(element: HTMLElement, { value = true }: { value?: boolean }) {
  if (!value) return
  const stop = stops.get(element) ?? treeKeyboardNavigation(element)
  if (stop) stops.set(element, stop)
}

/**
 * Makes a tree that can be walked through with the keyboard, as soon as it holds an item. With `false`
 * it does nothing.
 */
export const vTree: Directive<HTMLElement, boolean | undefined> = {
  mounted: start,
  updated: start,
  beforeUnmount: (element) => stops.get(element)?.(),
}
