import type { ObjectDirective } from 'vue'
import { topLayer } from '../dialogs/overlayLayers'
import { focusHeading } from '../focusHeading'

const removers = new WeakSet<Element>()
const heirs = new WeakMap<Element, HTMLButtonElement[]>()

/**
 * For the remove buttons of a list. One that disappears with its entry passes the focus on to the
 * next, else to the one before, else to another button of the section, such as the one that adds. If
 * the section disappears too, as when a search begins again, the panel or the page's heading gets it.
 */
export const vPassFocusOn: ObjectDirective<HTMLElement> = {
  created: (element) => void removers.add(element),
  beforeUnmount(element) {
    if (element !== document.activeElement) return
    const buttons = [
      ...(element.closest('section, [role="group"]')?.querySelectorAll('button') ?? []),
    ]
    const at = buttons.findIndex((button) => button === element)
    const nearest = [...buttons.slice(at + 1), ...buttons.slice(0, at).reverse()]
    const isOther = (button: Element) => Number(!removers.has(button))
    heirs.set(
      element,
      nearest.toSorted((a, b) => isOther(a) - isOther(b)),
    )
  },
  unmounted(element) {
    const others = heirs.get(element)
    if (!others || document.activeElement !== document.body) return
    // Several entries may disappear together.
    const heir = others.find(({ isConnected, disabled }) => isConnected && !disabled)
    const next = heir ?? topLayer()?.element
    if (next) next.focus({ preventScroll: !heir })
    else focusHeading()
  },
}
