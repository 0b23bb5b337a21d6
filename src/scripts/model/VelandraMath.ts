/** Distances, in whatever unit the coordinates have. Scripts call it with `new` or without. */
export function VelandraMath() {
  return {
    distanceBetweenTwoPoints: (x1: number, y1: number, x2: number, y2: number) =>
      Math.hypot(x2 - x1, y2 - y1),
    _getC: Math.hypot,
  }
}
