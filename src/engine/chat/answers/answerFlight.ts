import type { ObjectDirective } from 'vue'
import { moveDuration } from '@/ui/moveDuration'

/** Position and time of the last pressed option. */
let pressed: { from: DOMRect; at: number } | undefined

/** Records the pressed button as the start of the `vFlyIn` animation. */
export function noteAnswer({ target }: Event) {
  const button = target instanceof Element && target.closest('button')
  if (button) pressed = { from: button.getBoundingClientRect(), at: performance.now() }
}

/** Animates a new answer from the pressed button to its place in the log. */
export const vFlyIn: ObjectDirective<HTMLElement, void> = {
  mounted(element) {
    const { from, at } = pressed ?? {}
    pressed = undefined
    // No animation for an answer that was loaded rather than just given.
    if (!from || performance.now() - (at ?? 0) > 500) return
    const to = element.getBoundingClientRect()
    const path = `${from.left - to.left}px ${from.top - to.top}px`
    const duration = moveDuration(element)
    element.animate({ translate: [path, '0'] }, { duration, easing: 'ease-out' })
  },
}
