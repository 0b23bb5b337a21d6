/** The values in the URL that single sign-on redirects back to. */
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
    /#\/code\/([^/]+)\/([^/]+)\/([^/]+)\/([^/]+)\/([^/]+)\/?$/.exec(address) ?? []
  if (source !== String(isWeb) || (isWeb && address.startsWith('fennoro://'))) return undefined
  try {
    const [oauthtoken, oauthurl, oauthcode, oauthid] = parts.map(decodeURIComponent)
    return { oauthtoken, oauthurl, oauthcode, oauthid }
  } catch {
    return undefined
  }
}

const MARK = 'sso_begun'

/** Marks this tab as having started a sign-on, so that its return is trusted. */
export function expectSignOnReturn() {
  sessionStorage.setItem(MARK, 'true')
}

/** Whether this tab has asked for a sign-on return; true only once. */
export function takeSignOnMark() {
  const isMarked = sessionStorage.getItem(MARK) !== null
  sessionStorage.removeItem(MARK)
  return isMarked
}
