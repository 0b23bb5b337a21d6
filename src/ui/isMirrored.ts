/** Whether lines begin on the right, as in Arabic; `scrollLeft` then counts from there, below 0. */
export function isMirrored(element: Element | null | undefined): boolean {
  return !!element && getComputedStyle(element).direction === 'rtl'
}
