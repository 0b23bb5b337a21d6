import type { ObjectDirective } from 'vue'
import { FOCUSABLE_SELECTOR } from '../keyboard/focusableSelector'

const updates = new WeakMap<HTMLElement, () => void>()

/** Lets the focus into an element that scrolls but holds nothing else to focus, such as a text. */
export const vScrollByKeyboard: ObjectDirective<HTMLElement, void> = {
  mounted(element) {
    // Looked at when the focus moves nearby, before the next press of Tab.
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
