/** Joins one property of every item, such as its name, with the language's list separator. */
export function joinBy<K extends string>(
  items: readonly Record<K, unknown>[],
  { key, separator }: { key: K; separator: string },
) {
  return items.map((item) => item[key]).join(`${separator} `)
}
