import { nextTick, watch, type Ref } from 'vue'

/** Pixels left free beside an open panel. */
const edge = 8

/** Moves a panel that opens at its button's edge sideways as far as it would leave the page. */
export function useKeptOnPage(panel: Readonly<Ref<HTMLElement | null>>, isOpen: Ref<boolean>) {
  watch(isOpen, async () => {
    await nextTick()
    if (!panel.value || !isOpen.value) return
    panel.value.style.transform = ''
    const { left, right } = panel.value.getBoundingClientRect()
    const { clientWidth } = document.documentElement
    const distance = Math.max(edge - left, 0) || Math.min(clientWidth - edge - right, 0)
    if (distance) panel.value.style.transform = `translateX(${distance}px)`
  })
}
