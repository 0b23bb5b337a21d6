/** The theme's `--duration-move` in milliseconds. The build writes it in seconds. */
export function moveDuration(element: Element) {
  const duration = getComputedStyle(element).getPropertyValue('--duration-move')
  return (parseFloat(duration) || 0) * (duration.endsWith('ms') ? 1 : 1000)
}
