import type { ObjectDirective } from 'vue'
import { FOCUSABLE_SELECTOR } from '../keyboard/focusableSelector'

const updates = new WeakMap<HTMLElement, () => void>()

/** Makes a scrolling element focusable if it has no focusable content, so that keys scroll it. */
export const vScrollByKeyboard: ObjectDirective<HTMLElement, void> = {
  mounted(element) {
    // Runs on every focus change, so that it is up to date before the next Tab.
    const update = () => {
      const needsFocus =
        element.scrollHeight > element.clientHeight && !element.querySelector(FOCUSABLE_SELECTOR)
      if (needsFocus) element.tabIndex = 0
      else element.removeAttribute('tabindex')
    }
    updates.set(element, update)
    document.addEventListener('focusin', update)
  },
  unmounted(element) {
    const update = updates.get(element)
    if (update) document.removeEventListener('focusin', update)
  },
}
