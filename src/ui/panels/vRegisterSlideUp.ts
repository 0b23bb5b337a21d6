import type { ObjectDirective } from 'vue'
import { useSlideUpNavigatorStore } from './slideUpNavigatorStore'

/** Keeps the named panel open while the element is there. */
export const vRegisterSlideUp: ObjectDirective<HTMLElement, string> = {
  mounted(_, { value }) {
    useSlideUpNavigatorStore().push(value)
  },
  updated(_, { value, oldValue }) {
    if (value === oldValue) return
    const navigator = useSlideUpNavigatorStore()
    if (oldValue) navigator.remove(oldValue)
    navigator.push(value)
  },
  beforeUnmount(_, { value }) {
    useSlideUpNavigatorStore().remove(value)
  },
}
