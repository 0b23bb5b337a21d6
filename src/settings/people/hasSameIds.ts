/** Ignores order. Assumes that neither list has duplicates. */
export function hasSameIds(one: readonly number[], other: readonly number[]) {
  const ids = new Set(one)
  return one.length === other.length && other.every((id) => ids.has(id))
}
