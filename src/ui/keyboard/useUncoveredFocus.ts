import { onPageEvent } from '@/core/onPageEvent'

/** Pixels between the focused element and the bar, to leave room for the focus ring. */
const GAP = 8

/**
 * Scrolls the focused element out from under any sticky or fixed bar. Browsers don't, since they
 * count it as visible there.
 */
export function useUncoveredFocus() {
  onPageEvent(document, 'focusin', ({ target }) => {
    const look = () => {
      if (target instanceof HTMLElement && target.matches(':focus-visible')) uncover(target)
    }
    // Check after the browser's own scrolling, and again once any bars it reveals have slid in.
    requestAnimationFrame(look)
    setTimeout(look, 300)
  })
}

function uncover(focused: HTMLElement) {
  const { top, bottom, left, width, height } = focused.getBoundingClientRect()
  // Skip screen-reader-only elements, and those taller than half the viewport.
  if (height < 2 || height > innerHeight / 2) return
  const middle = left + width / 2
  const bar =
    barOver(focused, middle, Math.max(0, top) + 1) ??
    barOver(focused, middle, Math.min(innerHeight, bottom) - 1)
  if (!bar) return
  const isAtTop = bar.top + bar.bottom < innerHeight
  scroll(focused, isAtTop ? top - bar.bottom - GAP : bottom - bar.top + GAP)
}

/** The rectangle of the bar that covers the element at this point, if any. */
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
