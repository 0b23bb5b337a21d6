const collator = new Intl.Collator()

/** Sorts records by a field: texts in the order of the language, anything else by number. */
export function compareByKey<K extends string>(key: K) {
  return (a: Record<K, unknown>, b: Record<K, unknown>): number => {
    const first = a[key]
    const second = b[key]
    const order =
      typeof first === 'string' && typeof second === 'string' && collator.compare(first, second)
    return order || Number(first) - Number(second) || 0
  }
}
