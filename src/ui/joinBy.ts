/** One property of every item, such as their names, parted as the language parts a list. */
export function joinBy<K extends string>(
  items: readonly Record<K, unknown>[],
  { key, separator }: { key: K; separator: string },
) {
  return items.map((item) => item[key]).join(`${separator} `)
}
