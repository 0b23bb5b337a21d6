/** Parses the query of an email action link; undefined if the path or signature is missing. */
export function readActionLink(query: string) {
  const given = new URLSearchParams(query)
  const path = given.get('path')
  const signature = given.get('_sig')
  if (!path || !signature) return undefined
  given.delete('path')
  given.delete('_sig')
  const parameters = [...new Set(given.keys())].flatMap((name) => {
    const [first, ...others] = given.getAll(name)
    if (others.length) return [[name, [first, ...others]]]
    return first ? [[name, first]] : []
  })
  return { path, signature, parameters: Object.fromEntries(parameters) }
}
