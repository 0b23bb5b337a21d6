import { nextTick, watch, type Ref } from 'vue'

/** Pixels left free beside an open panel. */
const edge = 8

/** Shifts a dropdown panel sideways when it opens, so that it stays inside the viewport. */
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
