import { launchAddress } from '@/core/launchAddress'
import { recognise } from '@/core/navigation'
import { isKnownServer, namesServer, serverHost } from './servers'
import type { LaunchRequest } from './signInMachine'
import { isSignOnReturn, readSignOnReturn, takeSignOnMark } from './signOnReturn'

/** Where the page to open after the sign-in is kept. */
export const RESTORE_LINK = 'app_url_open'
/** Whose page it was, unless it comes from a link, which is for anybody. */
const RESTORE_PERSON = 'app_url_open_of'

/** What the address that the application was opened with asks of the sign-in. */
export async function readLaunchLink(isWeb: boolean): Promise<LaunchRequest> {
  const isReturnExpected = takeSignOnMark()
  const address = isWeb ? `#${launchAddress.route}` : await nativeLaunchAddress()
  if (!address) return {}
  if (isSignOnReturn(address)) return readReturn(address, isWeb, isReturnExpected)
  // A custom-scheme link is kept whole: the start-up reads its action.
  const route = /^(https?:|#)/.test(address) ? address.replace(/^[^#]*#?/, '') : address
  keepRestoreLink(route)
  const entrydomain = entryDomainOf(route)
  // Whoever wrote the link may want the password that is typed there.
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
    // Only the server that issued a code takes it.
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

/** Where the person may be at home, before anyone has said so. */
export function entryDomainToTry() {
  if (entryDomainOf(launchAddress.route)) return null
  const stored = localStorage.getItem('dbtoken')
  return stored ?? (location.hostname === 'localhost' ? null : location.host)
}

/**
 * Remembers a page to return to after sign-in. The sign-in pages leave the former one in place,
 * and a sign-on return with its secrets is never stored.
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

/** What somebody else had open isn't shown to whoever has signed in. */
export function forgetOthersRestoreLink(person: string) {
  const owner = localStorage.getItem(RESTORE_PERSON)
  if (owner && owner !== person) setRestoreLink(undefined)
}
