/** Whether the element is right-to-left; `scrollLeft` is then 0 at the right and goes negative. */
export function isMirrored(element: Element | null | undefined): boolean {
  return !!element && getComputedStyle(element).direction === 'rtl'
}
