/** Between the toasts and what lies above them, in pixels. */
const GAP = 12

/**
 * How far below the top of the screen toasts of that height lie over nothing that people operate: the
 * heads of pages and panels stay free.
 */
export function clearTop(area: Element, height: number): number {
  const { left, width } = area.getBoundingClientRect()
  let top = GAP
  for (;;) {
    const steps = [0, 0.5, 1].map((part) => top + part * height)
    const heads = steps.flatMap((y) => headAt(left + width / 2, y, area) ?? [])
    if (!heads.length) return top
    const next = Math.max(...heads.map((head) => head.getBoundingClientRect().bottom)) + GAP
    // Where heads take half of the screen, there is no better place.
    if (next <= top || next + height > window.innerHeight / 2) return GAP
    top = next
  }
}

/** The head of a page or panel at a point, unless something lies over it. */
function headAt(x: number, y: number, area: Element) {
  const [shown] = document.elementsFromPoint(x, y).filter((element) => !area.contains(element))
  const head = shown?.closest('header, .slide-up-sheet > :first-child')
  return head && (isPageStill() || [head, head.parentElement].some(stays)) ? head : undefined
}

/** Where only parts of the page scroll, such as the scheduler's grid, its head stays without further ado. */
function isPageStill() {
  return document.documentElement.scrollHeight <= window.innerHeight
}

function stays(element: Element | null) {
  if (!element) return false
  const { position } = getComputedStyle(element)
  return position === 'sticky' || position === 'fixed' || element.matches('.slide-up-sheet')
}
