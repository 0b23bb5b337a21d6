import { PRODUCTION_SERVERS, TEST_SERVERS } from '@/core/buildSettings'
import { chooseServer } from '@/core/server/chooseServer'

/** The host that an entry domain or a server's address leads to. */
export function serverHost(entry: string) {
  const { address } = chooseServer(entry, PRODUCTION_SERVERS)
  return address ? new URL(address).host : ''
}

/**
 * Whether a server may be sent a sign-on code: the page's own, the one of the last sign-in, or one
 * that this client was built for. Anyone can write a link that names another.
 */
export function isKnownServer(entry: string) {
  try {
    const known = [localStorage.getItem('dbtoken'), ...PRODUCTION_SERVERS, ...TEST_SERVERS]
    const hosts = known.map((server) => server && serverHost(server))
    return [location.host, ...hosts].includes(serverHost(entry))
  } catch {
    return false
  }
}

/** The address of a sign-on provider's page, if it is one that a person may be sent to. */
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
