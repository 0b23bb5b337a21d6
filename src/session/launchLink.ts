import { launchAddress } from '@/core/launchAddress'
import { recognise } from '@/core/navigation'
import { isKnownServer, serverHost } from './servers'
import type { LaunchRequest } from './signInMachine'
import { isSignOnReturn, readSignOnReturn } from './signOnReturn'

/** Where the page to open after the sign-in is kept. */
export const RESTORE_LINK = 'app_url_open'

/** What the address that the application was opened with asks of the sign-in. */
export async function readLaunchLink(isWeb: boolean): Promise<LaunchRequest> {
  const address = isWeb ? `#${launchAddress.route}` : await nativeLaunchAddress()
  if (!address) return {}
  if (isSignOnReturn(address)) return readReturn(address, isWeb)
  // A custom-scheme link is kept whole: the start-up reads its action.
  const route = /^(https?:|#)/.test(address) ? address.replace(/^[^#]*#?/, '') : address
  keepRestoreLink(route)
  return { entrydomain: entryDomainOf(route) }
}

function readReturn(address: string, isWeb: boolean): LaunchRequest {
  const verificationcode = readSignOnReturn(address, isWeb)
  if (!verificationcode) return { verificationcodeforapp: true }
  const { oauthurl } = verificationcode
  if (!isKnownServer(oauthurl)) return {}
  // The page is about to move to the server that issued the code.
  if (isWeb && serverHost(oauthurl) !== location.host) return { verificationcodeforapp: true }
  return { verificationcode }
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

/**
 * Remembers a page to return to after sign-in. The sign-in pages leave the former one in place,
 * and a sign-on return with its secrets is never stored.
 */
export function keepRestoreLink(route: string) {
  if (route === '' || route === '/') localStorage.removeItem(RESTORE_LINK)
  else if (!route.startsWith('/') || recognise(route)?.meta.signedIn)
    localStorage.setItem(RESTORE_LINK, route)
}
