/** A deep copy of a record. Dates stay dates, and undefined becomes null. */
export function copyRecord<T>(value: T): T {
  return copy(value) as T
}

function copy(value: unknown): unknown {
  if (value === undefined) return null
  if (value instanceof Date) return new Date(value)
  if (Array.isArray(value)) return value.map(copy)
  if (value === null || typeof value !== 'object') return value
  const fields = Object.entries(value).map(([key, entry]) => [key, copy(entry)])
  // Keep the prototype: some of a record's fields are getters of its class.
  return Object.assign(Object.create(Object.getPrototypeOf(value)), Object.fromEntries(fields))
}

/** Deep equality; undefined equals null. */
export function isSame(one: unknown, other: unknown): boolean {
  if (one == null || other == null) return one == other
  if (typeof one !== 'object' || typeof other !== 'object') return Object.is(one, other)
  if (one instanceof Date || other instanceof Date)
    return one instanceof Date && other instanceof Date && Object.is(+one, +other)
  if (Array.isArray(one) !== Array.isArray(other)) return false
  const entries = Object.entries(one)
  const others = new Map(Object.entries(other))
  return (
    entries.length === others.size &&
    entries.every(([key, value]) => others.has(key) && isSame(value, others.get(key)))
  )
}
