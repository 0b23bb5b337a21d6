/** What a single sign-on provider sends back with the person. */
export interface SignOnReturn {
  oauthtoken: string
  /** The server that issued the code. */
  oauthurl: string
  oauthcode: string
  oauthid: string
}

/** Whether the address is that of a sign-on return, whichever platform it is meant for. */
export function isSignOnReturn(address: string) {
  return /^[^#]*#\/code(\/|$)/.test(address)
}

/** Reads the return from an address, if it is meant for this platform. */
export function readSignOnReturn(address: string, isWeb: boolean): SignOnReturn | undefined {
  const [, source, ...parts] =
    /#\/code\/([^/]+)\/([^/]+)\/([^/]+)\/([^/]+)\/([^/]+)\/$/.exec(address) ?? []
  if (source !== String(isWeb) || (isWeb && address.startsWith('fennoro://'))) return undefined
  try {
    const [oauthtoken, oauthurl, oauthcode, oauthid] = parts.map(decodeURIComponent)
    return { oauthtoken, oauthurl, oauthcode, oauthid }
  } catch {
    return undefined
  }
}
