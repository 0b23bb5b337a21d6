import { onPageEvent } from '@/core/onPageEvent'

/** Between the focus and the bar that had covered it, in pixels: room for the ring. */
const GAP = 8

/**
 * Browsers take what lies below a bar that sticks to an edge for visible, and leave the focus there.
 * This scrolls it out, whatever page or panel the bar belongs to.
 */
export function useUncoveredFocus() {
  onPageEvent(document, 'focusin', ({ target }) => {
    const look = () => {
      if (target instanceof HTMLElement && target.matches(':focus-visible')) uncover(target)
    }
    // After the browser's own scrolling, and again once bars that come back with it have arrived.
    requestAnimationFrame(look)
    setTimeout(look, 300)
  })
}

function uncover(focused: HTMLElement) {
  const { top, bottom, left, width, height } = focused.getBoundingClientRect()
  // What is only there for ears, or is too tall to be seen whole.
  if (height < 2 || height > innerHeight / 2) return
  const middle = left + width / 2
  const bar =
    barOver(focused, middle, Math.max(0, top) + 1) ??
    barOver(focused, middle, Math.min(innerHeight, bottom) - 1)
  if (!bar) return
  const isAtTop = bar.top + bar.bottom < innerHeight
  scroll(focused, isAtTop ? top - bar.bottom - GAP : bottom - bar.top + GAP)
}

/** Where the bar is that lies over the element at this point. */
function barOver(focused: HTMLElement, x: number, y: number) {
  const hit = document.elementFromPoint(x, y)
  if (!hit || focused.contains(hit)) return undefined
  for (let bar: Element | null = hit; bar && !bar.contains(focused); bar = bar.parentElement) {
    const place = bar.getBoundingClientRect()
    const sticks = /sticky|fixed/.test(getComputedStyle(bar).position)
    if (sticks) return place.height < innerHeight / 2 ? place : undefined
  }
  return undefined
}

function scroll(focused: HTMLElement, by: number) {
  let area = focused.parentElement
  while (area && !(area.scrollHeight > area.clientHeight && scrolls(area)))
    area = area.parentElement
  const scroller = area ?? document.scrollingElement
  scroller?.scrollBy({ top: by, behavior: 'instant' })
}

const scrolls = (area: Element) => /auto|scroll/.test(getComputedStyle(area).overflowY)
