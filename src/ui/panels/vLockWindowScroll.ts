import type { ObjectDirective } from 'vue'

let locks = 0

/** Stops the page from scrolling while any element with this directive is mounted. */
export const vLockWindowScroll: ObjectDirective<HTMLElement, void> = {
  mounted() {
    if (locks++) return
    const { style, clientWidth } = document.documentElement
    // Reserve the scroll bar's space, or the page would jump sideways.
    if (window.innerWidth > clientWidth) style.scrollbarGutter = 'stable'
    style.overflow = 'hidden'
  },
  unmounted() {
    if (--locks) return
    const { style } = document.documentElement
    style.overflow = ''
    style.scrollbarGutter = ''
  },
}
