import { launchAddress } from '@/core/launchAddress'
import { recognise } from '@/core/navigation'
import { isKnownServer, namesServer, serverHost } from './servers'
import type { LaunchRequest } from './signInMachine'
import { isSignOnReturn, readSignOnReturn, takeSignOnMark } from './signOnReturn'

/** The localStorage key for the page to open after sign-in. */
export const RESTORE_LINK = 'app_url_open'
/** The key for the user that page belongs to; unset if it came from a link, which is for anyone. */
const RESTORE_PERSON = 'app_url_open_of'

/** Parses the launch URL into a request for the sign-in statechart. */
export async function readLaunchLink(isWeb: boolean): Promise<LaunchRequest> {
  const isReturnExpected = takeSignOnMark()
  const address = isWeb ? `#${launchAddress.route}` : await nativeLaunchAddress()
  if (!address) return {}
  if (isSignOnReturn(address)) return readReturn(address, isWeb, isReturnExpected)
  // A custom-scheme link is kept whole: the start-up reads its action.
  const route = /^(https?:|#)/.test(address) ? address.replace(/^[^#]*#?/, '') : address
  keepRestoreLink(route)
  const entrydomain = entryDomainOf(route)
  // Don't contact an unknown server automatically: the link may be phishing for the password.
  const isSafe = !entrydomain || !namesServer(entrydomain) || isKnownServer(entrydomain)
  if (!isSafe) return { suggesteddomain: entrydomain }
  return { entrydomain, hasgivenup: isReturnExpected }
}

async function readReturn(
  address: string,
  isWeb: boolean,
  isExpected: boolean,
): Promise<LaunchRequest> {
  if (isWeb && readSignOnReturn(address, false)) return { verificationcodeforapp: true }
  const code = readSignOnReturn(address, isWeb)
  if (!code || !isKnownServer(code.oauthurl)) return {}
  const issuer = serverHost(code.oauthurl)
  if (isWeb && issuer !== location.host) {
    // A code is accepted only by the server that issued it.
    location.replace(`https://${issuer}${location.pathname}${address}`)
    return new Promise(() => {})
  }
  return isExpected ? { verificationcode: code } : { offeredcode: code }
}

async function nativeLaunchAddress() {
  const { App } = await import('@capacitor/app')
  return (await App.getLaunchUrl())?.url
}

/** The entry domain that a link to the sign-in page names. */
export function entryDomainOf(route: string) {
  const domain = recognise(route)?.params.entry_domain
  return typeof domain === 'string' ? domain : undefined
}

/** The entry domain to try before the user enters one: the stored one, or else the page's host. */
export function entryDomainToTry() {
  if (entryDomainOf(launchAddress.route)) return null
  const stored = localStorage.getItem('dbtoken')
  return stored ?? (location.hostname === 'localhost' ? null : location.host)
}

/**
 * Remembers a page to return to after sign-in. Routes of the sign-in pages don't overwrite it, and
 * a sign-on return, which contains secrets, is never stored.
 */
export function keepRestoreLink(route: string, person?: string) {
  if (route === '' || route === '/') setRestoreLink(undefined)
  else if (!route.startsWith('/') || recognise(route)?.meta.signedIn) setRestoreLink(route, person)
}

export function setRestoreLink(link: string | undefined, person?: string) {
  for (const [key, value] of [
    [RESTORE_LINK, link],
    [RESTORE_PERSON, person],
  ] as const)
    if (value) localStorage.setItem(key, value)
    else localStorage.removeItem(key)
}

/** Drops the remembered page if it belongs to another user. */
export function forgetOthersRestoreLink(person: string) {
  const owner = localStorage.getItem(RESTORE_PERSON)
  if (owner && owner !== person) setRestoreLink(undefined)
}
