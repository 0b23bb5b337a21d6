/**
 * The server URL for an entry domain, and the form of the entry to store. A bare word uses the
 * first of `servers`; anything with a dot is itself a server's address.
 */
export function chooseServer(entry: string, servers: readonly string[]) {
  if (!entry.includes('.')) return { stored: entry, address: servers[0] ?? null }
  const { host } = new URL(`https://${entry.replace(/^https?:\/\//i, '')}`)
  // A server on the page's own origin may speak plain http.
  const listed = servers.find((server) => new URL(server).host === host)
  return { stored: host, address: listed ?? `https://${host}` }
}
