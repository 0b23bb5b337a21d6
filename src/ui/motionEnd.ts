/**
 * Resolves when the element's own transitions and animations end, ignoring its descendants'. Falls
 * back on a timer, since hidden tabs never report the end.
 */
export async function motionEnd(element: Element) {
  const motions = element.getAnimations()
  const lengths = motions.map(({ effect }) => Number(effect?.getComputedTiming().endTime ?? 0))
  await Promise.race([
    Promise.allSettled(motions.map(({ finished }) => finished)),
    new Promise((resolve) => setTimeout(resolve, Math.max(0, ...lengths) + 50)),
  ])
}
