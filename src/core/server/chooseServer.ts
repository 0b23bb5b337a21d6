/**
 * Which server an entry domain leads to, and what to remember of the entry. A bare word belongs to
 * the first of the servers; anything with a dot is itself a server's address.
 */
export function chooseServer(entry: string, servers: readonly string[]) {
  if (!entry.includes('.')) return { stored: entry, address: servers[0] ?? null }
  const { host } = new URL(`https://${entry.replace(/^https?:\/\//i, '')}`)
  // A server on the page's own origin may speak plain http.
  const listed = servers.find((server) => new URL(server).host === host)
  return { stored: host, address: listed ?? `https://${host}` }
}
