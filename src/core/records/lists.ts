type WithLists<Row, Name extends keyof Row> = Row & { [Key in Name]-?: NonNullable<Row[Key]> }

/**
 * The rows of an answer. Servers send null where there are none, and once in a while in place of a row
 * that is gone; anything else is no answer.
 */
export function rowsOf<Row>(answer: readonly (Row | null)[] | null | undefined): Row[] {
  if (answer === null) return []
  if (!Array.isArray(answer)) throw new Error('The server sent no list')
  return answer.filter((row) => row != null)
}

/** A record in which the named lists are there, also where the server sent null or nothing. */
export function withLists<Row extends object, Name extends keyof Row>(
  row: Row,
  ...names: Name[]
): WithLists<Row, Name> {
  const lists = Object.fromEntries(names.map((name) => [name, row[name] ?? []]))
  return { ...row, ...lists } as WithLists<Row, Name>
}
