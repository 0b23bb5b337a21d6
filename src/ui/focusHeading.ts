/** Focuses the page's heading, so that screen readers announce it. False if there is none yet. */
export function focusHeading(within: ParentNode = document): boolean {
  const heading = within.querySelector('h1')
  if (!heading) return false
  heading.tabIndex = -1
  // No focus ring, since the heading isn't interactive.
  heading.style.outline = 'none'
  heading.focus({ preventScroll: true })
  return true
}
