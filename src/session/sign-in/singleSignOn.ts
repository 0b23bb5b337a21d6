/*
 * Covers the two ends of a single sign-on: it first obtains the address of the sign-on page, then
 * trades the returned code for a login. What links them is the return path, whose placeholders
 * stand for the four values that the exchange takes. The exchange changes the stored server and
 * undoes that on failure.
 */
import type { CookieDuration } from '@/core/codes'
import { getDeviceTimezoneSignature } from '@/core/dates/deviceTimezone'
import { getSSOLoginUrl, verifySSOCode } from '@/core/endpoints/signIn'
import type { PreloginData } from '@/core/records/loginData'
import { HOSTDOMAIN, setDbToken } from '@/core/server/hostDomain'
import type { ServerError } from '@/core/server/transport'
import { signOnAddress } from './servers'
import type { SignOnReturn } from './signOnReturn'

/** Requests the URL of the organisation's single sign-on page. */
export async function askForSignOnPage(tenant: PreloginData | null, isWeb: boolean) {
  const server = HOSTDOMAIN.value ?? location.origin
  // Gives the path exactly one final slash where it had one or none, so "/kq" and "/kq/" both
  // match the list below.
  const page = location.pathname.replace(/\/?$/, '/')
  const home = ['/kq/', '/apps/mobile/'].includes(page) ? page : '/apps/mobile/'
  const answer = await getSSOLoginUrl({
    email: tenant?.Email,
    token: tenant?.Token,
    domain: tenant?.Tenant,
    redirecturl: `${server}/oauthresp.aspx`,
    returnpath: `${server}${home}#/code/${isWeb}/{oauthtoken}/{oauthurl}/{oauthcode}/{oauthid}/`,
    resource: 3,
    consentwindow: false,
    timezone: getDeviceTimezoneSignature(),
    forceloginwindow: false,
    deviceid: null,
  })
  return signOnAddress(answer)
}

/** Exchanges the code from a sign-on return for a login. */
export async function exchangeSignOnCode(
  { oauthurl, oauthtoken, oauthcode, oauthid }: SignOnReturn,
  cookieduration: CookieDuration,
) {
  // Taken before the switch, so that the catch block can put it back; null means that no server
  // was stored.
  const former = localStorage.getItem('dbtoken')
  setDbToken(oauthurl)
  try {
    const login = await verifySSOCode(oauthtoken, oauthcode, oauthid, cookieduration)
    if (login) return login
    // An empty answer has to pass through the catch block too, or the new server would stay stored
    // without a login.
    throw {} satisfies ServerError
  } catch (error) {
    // Restore the previous server, where a session may still be active.
    if (former) setDbToken(former)
    else localStorage.removeItem('dbtoken')
    throw error
  }
}
