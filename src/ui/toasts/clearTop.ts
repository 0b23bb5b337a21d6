/** Between the toasts and what lies above them, in pixels. */
const GAP = 12
/** The distance between the points probed for a bar, in pixels. No bar is thinner than this. */
const STEP = 24

/**
 * The top offset in pixels at which a toast of this height covers no page header, panel header or
 * other sticky bar.
 */
export function clearTop(area: Element, height: number): number {
  const { left, width } = area.getBoundingClientRect()
  const offsets = Array.from({ length: height / STEP + 2 }, (_, i) => Math.min(i * STEP, height))
  let top = GAP
  for (;;) {
    const bars = offsets.flatMap((offset) => barAt(left + width / 2, top + offset, area) ?? [])
    if (!bars.length) return top
    const next = Math.max(...bars.map((bar) => bar.getBoundingClientRect().bottom)) + GAP
    // Where bars take most of the screen, there is no better place.
    if (next <= top || next + height > (window.innerHeight * 2) / 3) return GAP
    top = next
  }
}

/** The bar at a point, unless something lies over it. */
function barAt(x: number, y: number, area: Element) {
  let element: Element | null | undefined = document
    .elementsFromPoint(x, y)
    .find((element) => !area.contains(element))
  while (element && !isBar(element, area.clientWidth)) element = element.parentElement
  return element
}

function isBar(element: Element, toastWidth: number) {
  if (element.matches('.slide-up-sheet > :first-child')) return true
  if (element.matches('header, [role=search]') && isPageStill()) return true
  const { width, height } = element.getBoundingClientRect()
  // Neither a label that sticks within its card, nor a column or a whole panel.
  const hasBarShape = width >= toastWidth / 2 && height < Math.min(width, window.innerHeight / 2)
  return hasBarShape && /sticky|fixed/.test(getComputedStyle(element).position)
}

/**
 * Whether the page itself doesn't scroll, as in the scheduler: its header then stays in place
 * without being sticky.
 */
function isPageStill() {
  return document.documentElement.scrollHeight <= window.innerHeight
}
