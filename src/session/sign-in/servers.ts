import { PRODUCTION_SERVERS, TEST_SERVERS } from '@/core/buildSettings'
import { chooseServer } from '@/core/server/chooseServer'
import { isServiceHost } from '@/core/server/isServiceHost'

/** The host that an entry domain or a server's address leads to. */
export function serverHost(entry: string) {
  const { address } = chooseServer(entry, PRODUCTION_SERVERS)
  return address ? new URL(address).host : ''
}

/** Whether an entry domain is a server address, not a name or e-mail address to look up. */
export function namesServer(entry: string) {
  return entry.includes('.') && !entry.includes('@')
}

/**
 * Whether a link may use this server without confirmation: it is the page's own, that of the last
 * sign-in, or one that this client was built for. Anyone can write a link that names another.
 */
export function isKnownServer(entry: string) {
  try {
    const known = [localStorage.getItem('dbtoken'), ...PRODUCTION_SERVERS, ...TEST_SERVERS]
    const hosts = known.map((server) => server && serverHost(server))
    const host = serverHost(entry)
    return [location.host, ...hosts].includes(host) || isServiceHost(host)
  } catch {
    return false
  }
}

/** The sign-on provider's URL if it is safe to open (HTTPS, or HTTP on localhost). */
export function safeAddress(text: string | undefined) {
  if (!text || !URL.canParse(text)) return undefined
  const { protocol, hostname, href } = new URL(text)
  return protocol === 'https:' || (protocol === 'http:' && hostname === 'localhost')
    ? href
    : undefined
}

/** The sign-on page's address in the server's answer: plain, quoted, or behind a "|". */
export function signOnAddress(answer: string) {
  const address = safeAddress(unquote(answer).replace(/^.*\|(?=https)/s, ''))
  if (!address) throw new Error('The server named no sign-on page')
  return address
}

function unquote(text: string) {
  try {
    return String(JSON.parse(text))
  } catch {
    return text
  }
}
