/** Between the toasts and what lies above them, in pixels. */
const GAP = 12
/** Between the points that are probed for a bar, in pixels: no bar is lower. */
const STEP = 24

/**
 * How far below the top of the screen toasts of that height leave all bars free: the heads of pages
 * and panels, and whatever else sticks to the top.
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

/** Where only parts of the page scroll, such as the scheduler's grid, its head stays without sticking. */
function isPageStill() {
  return document.documentElement.scrollHeight <= window.innerHeight
}
