import type { ObjectDirective } from 'vue'
import { focusHeading } from '../focusHeading'

const observers = new WeakMap<HTMLElement, MutationObserver>()

/** When the article with the focus leaves this list, the one that takes its place gets it. */
export const vFocusSuccessor: ObjectDirective<HTMLElement> = {
  mounted(list) {
    let held: Element | null | undefined
    let index = 0
    const articles = () => [...list.querySelectorAll('article')]

    function look() {
      if (!held) return
      if (held.isConnected) {
        index = articles().findIndex((article) => article === held)
        return
      }
      held = undefined
      if (document.activeElement !== document.body) return
      const next = articles()[index] ?? articles().at(-1)
      const button = next?.querySelector<HTMLElement>('h3 button, h4 button, button')
      if (button) button.focus()
      else focusHeading()
    }

    list.addEventListener('focusin', ({ target }) => {
      held = target instanceof Element ? target.closest('article') : undefined
      look()
    })
    // Forget the article once the user moves the focus out of it. Deferred, because an article that
    // is being removed is still connected during this event.
    list.addEventListener('focusout', () =>
      queueMicrotask(() => {
        if (held?.isConnected && !held.contains(document.activeElement)) held = undefined
      }),
    )
    const observer = new MutationObserver(look)
    observer.observe(list, { childList: true, subtree: true })
    observers.set(list, observer)
  },
  beforeUnmount: (list) => observers.get(list)?.disconnect(),
}
