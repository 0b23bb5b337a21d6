import type { ObjectDirective } from 'vue'

const removers = new WeakSet<Element>()
const heirs = new WeakMap<Element, HTMLButtonElement[]>()

/**
 * For the remove buttons of a list. One that disappears with its entry passes the focus on to the
 * next, else to the one before, else to another button of the section, such as the one that adds.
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
    if (document.activeElement !== document.body) return
    // Several entries may disappear together.
    const heir = heirs.get(element)?.find(({ isConnected, disabled }) => isConnected && !disabled)
    heir?.focus()
  },
}
