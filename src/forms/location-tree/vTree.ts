import type { Directive } from 'vue'
import { treeKeyboardNavigation } from './treeKeyboardNavigation'

const stops = new WeakMap<HTMLElement, () => void>()

function start(element: HTMLElement, { value = true }: { value?: boolean }) {
  if (!value) return
  const stop = stops.get(element) ?? treeKeyboardNavigation(element)
  if (stop) stops.set(element, stop)
}

/** Adds keyboard navigation to a tree as soon as it has an item. Does nothing with `false`. */
export const vTree: Directive<HTMLElement, boolean | undefined> = {
  mounted: start,
  updated: start,
  beforeUnmount: (element) => stops.get(element)?.(),
}
