import { PRODUCTION_SERVERS, TEST_SERVERS } from '../buildSettings'
import type { CookieDuration } from '../codes'
import { firstAnswer } from '../server/firstAnswer'
import { host } from '../host'
import { readFeatureFlags } from '../records/featureFlags'
import type { Language, LanguagePack, TextTree } from '../records/languagePack'
import type { LoginData, LogoutAnswer, PanelRegistration, PreloginData } from '../records/loginData'
import type { StoredProfile } from '../records/storedProfile'
import { addHeaderAuthToken, getOptions, postOptions, send, type Client } from '../server/transport'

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

/** The calls of the way in: they make up most of what the first page needs of the server. */
export function createSignInEndpoints(client: Client, forgetTags: () => void) {
  const { post, service, webapi, get, request } = client

  /** Where the client may be at home, before anyone has told. */
  function servers() {
    return host().authkit().isTestMode ? TEST_SERVERS : PRODUCTION_SERVERS
  }

  function login(credentials: Credentials) {
    return post<LoginData>('Services/UsersWS.svc/Login', loginBody(credentials))
  }

  function loginPanel({ device, ...credentials }: Credentials & { device?: string | null }) {
    return post<LoginData>('Services/PanelWs.svc/Login', loginBody(credentials, device))
  }

  /** The address of the sign-on page, in the server's own wrapping. */
  async function getSSOLoginUrl(body: SsoLoginRequest) {
    const path = 'Services/OAuthWS.svc/MsSsoLoginUrl'
    const response = await request(path, postOptions(body), true)
    if (!response.ok) throw new Error(`There is no sign-on page: ${response.status}`)
    return response.text()
  }

  function verifySSOCode(token: string, code: string, id: string, cookieduration: CookieDuration) {
    const locale = host().authkit().language || navigator.language
    const body = { cookieduration, token, code, id, locale }
    return post<LoginData>('Services/OAuthWS.svc/VerifyCode', body)
  }

  function exchangeJwtForToken(jwt: string) {
    const body = { entryDomain: client.baseAddress(), jwt }
    return post<LoginData>('Services/SettingsWS.svc/JwtTokenExchange', body)
  }

  function getLoginResponse(body: object) {
    return post<LoginData | undefined>('Services/OAuthWS.svc/GetLoginResponse', body)
  }

  /** Without a token the server goes by the browser's own session. */
  function validateToken(body: {
    token?: string
    timezone?: string
    cookieduration: CookieDuration
  }) {
    return post<LoginData>('Services/UsersWS.svc/ValidateLoginToken', body)
  }

  function logout(token: string) {
    return post<LogoutAnswer | undefined>('Services/UsersWS.svc/Logout2', { token })
  }

  function loginPreload(entryDomain: string) {
    return post<PreloginData>('Services/SettingsWS.svc/LoginPreLoaded', { entryDomain })
  }

  function loginPreloadUsingServersList(entryDomain: string) {
    return firstAnswer(servers(), (server) =>
      send<PreloginData>(
        `${server}/Services/SettingsWS.svc/LoginPreLoaded`,
        postOptions({ entryDomain }),
      ),
    )
  }

  function remindPassword({ entryDomain, email }: { entryDomain: string; email: string }) {
    const body = { token: entryDomain, email }
    return post<unknown>('Services/UsersWS.svc/SendPasswordReminderForEmail', body)
  }

  function sendPasswordReminder(body: object) {
    return post<unknown>('webapi/send-password-reminder', body)
  }

  function checkpanelregistration(bodyFor: (server: string) => PanelCheck) {
    const own = location.protocol === 'https:' ? [location.origin] : []
    return firstAnswer([...servers(), ...own], (server) =>
      send<PanelRegistration>(
        `${server}/webapi/panel/checkregistration`,
        postOptions(bodyFor(server)),
      ),
    )
  }

  function checkpanelconfirmation(body: PanelConfirmation) {
    return post<LoginData | string>('webapi/panel/checkconfirmation', body)
  }

  function getLanguagePackNoAuth(languageid: string, dbtoken: string) {
    return post<TextTree>('webapi/languages/getlanguagepacknoauth', { languageid, dbtoken })
  }

  async function getLanguagePack(language: string, namespace: string): Promise<LanguagePack> {
    const query = `km=${encodeURIComponent(namespace)}&l=${encodeURIComponent(language)}`
    const options = getOptions(addHeaderAuthToken({}))
    const response = await request(`webapi/languages/getlanguagepack?${query}`, options, true)
    return response.json()
  }

  function getAllLanguages() {
    return get<Language[]>('webapi/languages/getalllanguages')
  }

  /** Answers a new login token when the language comes with one. */
  async function saveUserLanguage(language: string, cookieduration: CookieDuration) {
    const body = { language, cookieduration }
    const token = await webapi<string | undefined>('webapi/languages/setuserlanguage', body)
    if (!token) return undefined
    // Their names come in the person's language.
    forgetTags()
    host().authkit().validateToken(token)
    return token
  }

  async function loadFeatureFlags() {
    return readFeatureFlags(await get('webapi/settings/GetFeatureFlags'))
  }

  function getUserProfile() {
    return service<StoredProfile>('Services/UsersWS.svc/GetUserProfile')
  }

  /** Answers the response itself, since a conflict (409) is part of the plan. */
  function saveUserProfile({
    profile_hash,
    profile_value,
    revision = 2,
  }: StoredProfile & { revision?: number }) {
    const { token } = host().authkit()
    const options = postOptions({ token, profile_hash, profile_value, revision })
    return request('Services/UsersWS.svc/SaveUserProfile', options, true)
  }

  /** Answers a new login token, or nothing when the old one stays. */
  function syncLocaleAndTimezone(
    language: string,
    timezone: string,
    cookieduration: CookieDuration,
  ) {
    const body = { cookieduration, language, timezone, usersettings: '{}' }
    return service<string | undefined>('Services/MobileWS.svc/SaveSettings', body)
  }

  return {
    login,
    loginPanel,
    getSSOLoginUrl,
    verifySSOCode,
    exchangeJwtForToken,
    getLoginResponse,
    validateToken,
    logout,
    loginPreload,
    loginPreloadUsingServersList,
    remindPassword,
    sendPasswordReminder,
    checkpanelregistration,
    checkpanelconfirmation,
    getLanguagePackNoAuth,
    getLanguagePack,
    getAllLanguages,
    saveUserLanguage,
    loadFeatureFlags,
    getUserProfile,
    saveUserProfile,
    syncLocaleAndTimezone,
  }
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
