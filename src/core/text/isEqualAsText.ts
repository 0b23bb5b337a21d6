/** For ids, which come as numbers and as their digits. Two absent ones are equal. */
export function isEqualAsText(a: unknown, b: unknown): boolean {
  return String(a ?? null) === String(b ?? null)
}
