const HIGH = 2 ** 31
const LOW = HIGH - 1

/** `&` for masks of up to 53 bits. */
export function bitwiseAnd(a: number, b: number): number {
  const high = Math.trunc(a / HIGH) & Math.trunc(b / HIGH)
  return high * HIGH + (a & LOW & b)
}
