/** Goes on from the heading of the page, which also tells where one is. False when there is none yet. */
export function focusHeading(within: ParentNode = document): boolean {
  const heading = within.querySelector('h1')
  if (!heading) return false
  heading.tabIndex = -1
  // Nothing can be done there that a ring would point at.
  heading.style.outline = 'none'
  heading.focus({ preventScroll: true })
  return true
}
