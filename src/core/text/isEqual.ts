/** Compares as texts, since ids come as numbers and as their digits. Two absent ones are equal. */
export function isEqual(a: unknown, b: unknown): boolean {
  return String(a ?? null) === String(b ?? null)
}
