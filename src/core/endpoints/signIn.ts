import type { CookieDuration } from '../codes'
import { host } from '../host'
import type { LoginData, LogoutAnswer, PanelRegistration, PreloginData } from '../records/loginData'
import { firstAnswer } from '../server/firstAnswer'
import { HOSTDOMAIN, servers } from '../server/hostDomain'
import { post, postOptions, publicOptions, request, send, serviceChange } from '../server/transport'

export interface Credentials {
  entryDomain: string
  email: string
  password: string
  /** Describes the device's zone, so that the server can match it to one of its own. */
  timezone: string
  locale: string
  cookieduration?: CookieDuration
}

export interface SsoLoginRequest {
  email?: string
  token?: string
  domain?: string
  redirecturl: string
  returnpath: string
  resource: number
  consentwindow: boolean
  timezone: string
  forceloginwindow: boolean
  deviceid: null
}

export interface PanelCheck {
  deviceid: string
  devicenonce?: string
  devicenonce2: string
}

export type PanelConfirmation = Pick<PanelCheck, 'deviceid' | 'devicenonce2'> &
  Pick<PanelRegistration, 'authcode' | 'hmac2' | 'hmac3' | 'dbtoken'>

export function login(credentials: Credentials) {
  return post<LoginData>('Services/UsersWS.svc/Login', loginBody(credentials))
}

export function loginPanel({ device, ...credentials }: Credentials & { device?: string | null }) {
  return post<LoginData>('Services/PanelWs.svc/Login', loginBody(credentials, device))
}

/** The URL of the single sign-on page, as the raw response body; the caller unwraps it. */
export async function getSSOLoginUrl(body: SsoLoginRequest) {
  const path = 'Services/OAuthWS.svc/MsSsoLoginUrl'
  const response = await request(path, publicOptions(body), true)
  if (!response.ok) throw new Error(`There is no sign-on page: ${response.status}`)
  return response.text()
}

export function verifySSOCode(
  token: string,
  code: string,
  id: string,
  cookieduration: CookieDuration,
) {
  const locale = host().authkit().language || navigator.language
  const body = { cookieduration, token, code, id, locale }
  return post<LoginData>('Services/OAuthWS.svc/VerifyCode', body)
}

export function exchangeJwtForToken(jwt: string) {
  const body = { entryDomain: HOSTDOMAIN.value, jwt }
  return post<LoginData>('Services/SettingsWS.svc/JwtTokenExchange', body)
}

export function getLoginResponse(body: object) {
  return post<LoginData | undefined>('Services/OAuthWS.svc/GetLoginResponse', body)
}

/** Without a token the server goes by the browser's own session. */
export function validateToken(body: {
  token?: string
  timezone?: string
  cookieduration: CookieDuration
}) {
  const options = publicOptions(body)
  return request<LoginData | string>('Services/UsersWS.svc/ValidateLoginToken', {
    ...options,
    begun: takeSessionCheck(options.body),
  })
}

/** Like `validateToken` without a token, but dropped when the current person signs out. */
export function readLogin(body: { cookieduration: CookieDuration }) {
  return request<LoginData | string>('Services/UsersWS.svc/ValidateLoginToken', postOptions(body))
}

declare global {
  interface Window {
    /** The first session validation, which `index.html` has already sent to its own origin. */
    sessionCheck?: { body: string; answer: Promise<Response> }
  }
}

/**
 * The response that `index.html` prefetched, if its body and server match. Usable only once: later
 * validations need a fresh response.
 */
function takeSessionCheck(body: unknown) {
  const { sessionCheck } = window
  delete window.sessionCheck
  const isSame = sessionCheck?.body === body && HOSTDOMAIN.value === location.origin
  return isSame ? sessionCheck?.answer : undefined
}

export function logout(token: string) {
  return post<LogoutAnswer | undefined>('Services/UsersWS.svc/Logout2', { token })
}

export function loginPreload(entryDomain: string) {
  return post<PreloginData>('Services/SettingsWS.svc/LoginPreLoaded', { entryDomain })
}

export function loginPreloadUsingServersList(entryDomain: string) {
  return firstAnswer(servers(), (server) =>
    send<PreloginData>(
      `${server}/Services/SettingsWS.svc/LoginPreLoaded`,
      publicOptions({ entryDomain }),
    ),
  )
}

export function remindPassword({ entryDomain, email }: { entryDomain: string; email: string }) {
  const body = { token: entryDomain, email }
  return post<unknown>('Services/UsersWS.svc/SendPasswordReminderForEmail', body)
}

export function sendPasswordReminder(body: object) {
  return post<unknown>('webapi/send-password-reminder', body)
}

/** Returns a new login token, or nothing if the old one stays valid. */
export function syncLocaleAndTimezone(
  language: string,
  timezone: string,
  cookieduration: CookieDuration,
) {
  const body = { cookieduration, language, timezone, usersettings: '{}' }
  return serviceChange<string | undefined>('Services/MobileWS.svc/SaveSettings', body)
}

/** Asks every server whether it knows this room panel. */
export function checkpanelregistration(bodyFor: (server: string) => PanelCheck) {
  const own = location.protocol === 'https:' ? [location.origin] : []
  return firstAnswer([...servers(), ...own], (server) =>
    send<PanelRegistration>(
      `${server}/webapi/panel/checkregistration`,
      publicOptions(bodyFor(server)),
    ),
  )
}

export function checkpanelconfirmation(body: PanelConfirmation) {
  return post<LoginData | string>('webapi/panel/checkconfirmation', body)
}

function loginBody({ entryDomain, email, ...rest }: Credentials, device?: string | null) {
  const { locale, password, timezone, cookieduration } = rest
  return {
    dbtoken: entryDomain.trim(),
    device: device || '',
    locale,
    password,
    remember: true,
    timezone,
    usernameOrEmail: email.trim(),
    cookieduration,
  }
}
