/** Which part of the time between two moments has passed, in percent. */
export function percentPassed(from: Date | null, to: Date | null, now: Date): number {
  if (!from || !to || to <= from) return 100
  const passed = (now.getTime() - from.getTime()) / (to.getTime() - from.getTime())
  return Math.min(100, Math.max(0, passed * 100))
}

/** The border's segments, clockwise from the top centre, in percent of the duration. */
const SIDES = [
  { name: 'top-right', from: 0, length: 12.5 },
  { name: 'right', from: 12.5, length: 25 },
  { name: 'bottom', from: 37.5, length: 25 },
  { name: 'left', from: 62.5, length: 25 },
  { name: 'top-left', from: 87.5, length: 12.5 },
]

/** How far each side of the frame is drawn, in whole percent of its length. */
export function progressFrame(percent: number) {
  return SIDES.map(({ name, from, length }) => ({
    name,
    drawn: Math.ceil(Math.min(1, Math.max(0, (percent - from) / length)) * 100),
  }))
}
