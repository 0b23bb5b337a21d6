import { useEventListener } from '@vueuse/core'
import { watchPostEffect } from 'vue'

/** Movement in pixels that makes a press a drag. */
const SLOP = 10

interface Drag {
  onStart?: () => void
  /** The distance from the starting point in pixels, positive to the right or downwards. */
  onMove?: (distance: number) => void
  /** Also called, with 0, when the browser took the gesture over. */
  onEnd?: (distance: number) => void
  /** Ignores the mouse, so that it can still select text. */
  isTouchOnly?: boolean
}

/** Follows a finger or mouse along one axis. The page still scrolls along the other. */
export function useDrag(
  element: () => HTMLElement | null,
  axis: 'x' | 'y',
  { onStart, onMove, onEnd, isTouchOnly }: Drag,
) {
  let from: { x: number; y: number; pointer: number } | undefined
  let isDragging = false

  watchPostEffect(() => {
    const style = element()?.style
    if (!style) return
    style.touchAction = `${axis === 'x' ? 'pan-y' : 'pan-x'} pinch-zoom`
    if (!isTouchOnly) style.userSelect = 'none'
  })

  useEventListener(element, 'pointerdown', (event) => {
    if (!event.isPrimary || event.button !== 0) return
    if (isTouchOnly && event.pointerType === 'mouse') return
    if (axis === 'x' && isInShelf(event, element())) return
    from = { x: event.clientX, y: event.clientY, pointer: event.pointerId }
  })

  useEventListener(window, 'pointermove', (event) => {
    if (event.pointerId !== from?.pointer) return
    const x = event.clientX - from.x
    const y = event.clientY - from.y
    const [along, across] = axis === 'x' ? [x, y] : [y, x]
    if (!isDragging) {
      if (Math.max(Math.abs(x), Math.abs(y)) <= SLOP) return
      if (Math.abs(along) <= Math.abs(across)) {
        from = undefined
        return
      }
      isDragging = true
      onStart?.()
    }
    onMove?.(along)
  })

  useEventListener(window, ['pointerup', 'pointercancel'], (event) => {
    if (event.pointerId !== from?.pointer) return
    const distance = axis === 'x' ? event.clientX - from.x : event.clientY - from.y
    from = undefined
    if (!isDragging) return
    isDragging = false
    ignoreClick()
    onEnd?.(event.type === 'pointerup' ? distance : 0)
  })

  // Otherwise the mouse would start a native drag of links and images.
  useEventListener(element, 'dragstart', (event) => {
    if (!isTouchOnly) event.preventDefault()
  })
}

/** Whether the event began in a horizontal scroller, which handles the gesture itself. */
function isInShelf({ target }: Event, end: HTMLElement | null) {
  for (let at = target; at instanceof Element && at !== end; at = at.parentElement)
    if (at.scrollWidth > at.clientWidth && /auto|scroll/.test(getComputedStyle(at).overflowX))
      return true
  return false
}

/** Swallows the click that the browser fires when the mouse is released after a drag. */
function ignoreClick() {
  const ignore = (event: Event) => {
    event.preventDefault()
    event.stopPropagation()
  }
  window.addEventListener('click', ignore, { capture: true, once: true })
  setTimeout(() => window.removeEventListener('click', ignore, { capture: true }))
}
