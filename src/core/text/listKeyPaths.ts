/** Every key, and the keys below it with the way to them: { a: { b: 1 } } gives "a" and "a.b". */
export function listKeyPaths(record: object): string[] {
  return Object.entries(record).flatMap(([key, value]: [string, unknown]) => [
    key,
    ...(typeof value === 'object' && value !== null
      ? listKeyPaths(value).map((path) => `${key}.${path}`)
      : []),
  ])
}
