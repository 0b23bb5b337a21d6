import type { ObjectDirective } from 'vue'

/** What was pressed last to answer, and when. */
let pressed: { from: DOMRect; at: number } | undefined

/** Notes where an answer comes from, so that it can move from there to its place. */
export function noteAnswer({ target }: Event) {
  const button = target instanceof Element && target.closest('button')
  if (button) pressed = { from: button.getBoundingClientRect(), at: performance.now() }
}

/** Lets a new answer come from where it was given. */
export const vFlyIn: ObjectDirective<HTMLElement, void> = {
  mounted(element) {
    const { from, at } = pressed ?? {}
    pressed = undefined
    // An answer that the chat already knew comes from nowhere.
    if (!from || performance.now() - (at ?? 0) > 500) return
    const duration = parseFloat(getComputedStyle(element).getPropertyValue('--duration-move')) || 0
    const to = element.getBoundingClientRect()
    const path = `${from.left - to.left}px ${from.top - to.top}px`
    element.animate({ translate: [path, '0'] }, { duration, easing: 'ease-out' })
  },
}
