import type { ObjectDirective } from 'vue'
import { useGuiStore } from '../guiStore'

const stops = new WeakMap<HTMLElement, () => void>()

/**
 * Tells the style sheets which part of the page a phone's keyboard leaves visible: `--vvh` its
 * height, `--vvtop` its top on the page, `--vvoffset` its top on the screen.
 */
export const vVisualViewportVars: ObjectDirective<HTMLElement, void> = {
  mounted(element) {
    const viewport = window.visualViewport
    if (!viewport) return
    let timer: ReturnType<typeof setTimeout> | undefined
    /** The visible height, whatever the zoom. */
    let room = 0

    function update() {
      if (!viewport) return
      // Read everything before writing: alternating would force a layout each time.
      const { height, pageTop, offsetTop, scale } = viewport
      const { addCustomVariable } = useGuiStore()
      addCustomVariable('vvh', `${height}px`)
      addCustomVariable('vvtop', `${pageTop}px`)
      addCustomVariable('vvoffset', `${offsetTop}px`)
      const before = room
      room = Math.round(height * scale)
      if (room < before) showField()
    }

    function updateSoon() {
      clearTimeout(timer)
      timer = setTimeout(update, 150)
    }

    viewport.addEventListener('resize', updateSoon)
    viewport.addEventListener('scroll', updateSoon)
    updateSoon()
    stops.set(element, () => {
      viewport.removeEventListener('resize', updateSoon)
      viewport.removeEventListener('scroll', updateSoon)
      clearTimeout(timer)
    })
  },
  unmounted(element) {
    stops.get(element)?.()
  },
}

/** Scrolls to the field being edited if a panel, made smaller for a phone's keyboard, now hides it. */
function showField() {
  const field = document.activeElement
  if (!matchMedia('(pointer: coarse)').matches) return
  if (field?.matches('[aria-modal] :is(input, textarea)'))
    field.scrollIntoView({ block: 'nearest' })
}
