/** Compares ids, which may be numbers or numeric strings. Null and undefined are equal. */
export function isEqualAsText(a: unknown, b: unknown): boolean {
  return String(a ?? null) === String(b ?? null)
}
