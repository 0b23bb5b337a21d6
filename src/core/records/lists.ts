type WithLists<Row, Name extends keyof Row> = Row & { [Key in Name]-?: NonNullable<Row[Key]> }

/**
 * The rows of a list response. Servers send null for an empty list, and occasionally for a deleted
 * row. Throws on anything else that isn't an array.
 */
export function rowsOf<Row>(answer: readonly (Row | null)[] | null | undefined): Row[] {
  if (answer === null) return []
  if (!Array.isArray(answer)) throw new Error('The server sent no list')
  return answer.filter((row) => row != null)
}

/** A copy of the record in which the named lists default to `[]` if null or missing. */
export function withLists<Row extends object, Name extends keyof Row>(
  row: Row,
  ...names: Name[]
): WithLists<Row, Name> {
  const lists = Object.fromEntries(names.map((name) => [name, row[name] ?? []]))
  return { ...row, ...lists } as WithLists<Row, Name>
}
