import type { ObjectDirective } from 'vue'

let locks = 0

/** Keeps the page where it is while the element is there; several elements may do so at once. */
export const vLockWindowScroll: ObjectDirective<HTMLElement, void> = {
  mounted() {
    if (locks++) return
    const { style, clientWidth } = document.documentElement
    // The place of a scroll bar stays free, or the page would jump sideways.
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
