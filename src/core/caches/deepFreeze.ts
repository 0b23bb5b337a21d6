/** Freezes a record with everything in it, so that a cache can hand it out without copying. */
export function deepFreeze<T extends object>(record: T): Readonly<T> {
  for (const key of Reflect.ownKeys(record)) {
    const value: unknown = Reflect.get(record, key)
    if (typeof value === 'object' && value !== null) deepFreeze(value)
  }
  return Object.freeze(record)
}
