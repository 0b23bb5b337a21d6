const DEEPEST = 5

/** Also true for array-like objects. */
function isArray(value: unknown): value is unknown[] {
  if (Array.isArray(value)) return true
  if (!value || typeof value !== 'object') return false
  return 'slice' in value && 'splice' in value && 'length' in value
}

/** Whether two arrays have equal items in the same order. */
function compare(a: unknown, b: unknown, depth = 0): boolean {
  if (depth > DEEPEST || !isArray(a) || !isArray(b) || a.length !== b.length) return false
  return a.every((entry: unknown, index) => {
    const other = b[index]
    if (isArray(entry) && isArray(other)) return compare(entry, other, depth + 1)
    return entry === other || JSON.stringify(entry) === JSON.stringify(other)
  })
}

/** Falls back to comparing JSON, so "2" finds 2. */
function indexOf(list: unknown, value: unknown): number {
  if (!isArray(list)) return -1
  const index = list.indexOf(value)
  if (index >= 0) return index
  const text = typeof value === 'string' ? value : JSON.stringify(value)
  return list.findIndex((entry) => JSON.stringify(entry) === text)
}

/** Array helpers for scripts. */
export const arrayFunctions = {
  isArray,
  compare,
  indexOf,
  exists: (list: unknown, value: unknown) => indexOf(list, value) >= 0,
  copy: (list: unknown) => (isArray(list) ? list.slice() : []),
}
