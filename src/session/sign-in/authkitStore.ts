import { defineStore } from 'pinia'
import { computed, ref, shallowRef, watch } from 'vue'
import { createActor, fromPromise, waitFor } from 'xstate'
import { useChart } from '@/core/useChart'
import { COOKIE_DURATION } from '@/core/firstCodes'
import { getDeviceTimezoneSignature } from '@/core/dates/deviceTimezone'
import * as signIn from '@/core/endpoints/signIn'
import { host, type OpenChange } from '@/core/host'
import { provideInPlace } from '@/core/provideInPlace'
import { launchAddress } from '@/core/launchAddress'
import { go } from '@/core/navigation'
import type { LoginData, LogoutAnswer, PreloginData } from '@/core/records/loginData'
import { HOSTDOMAIN, setDbToken } from '@/core/server/hostDomain'
import type { ServerError } from '@/core/server/transport'
import { failureMessage } from '../failureMessage'
import { useIntlStore } from '../intlStore'
import { entryDomainToTry, keepRestoreLink, readLaunchLink } from './launchLink'
import { readIsIosSafari, readPlatform } from '../platform'
import { personKey } from './personKey'
import { checkPanelConfirmation, checkPanelRegistration } from './roomPanel'
import { isKnownServer, namesServer, safeAddress } from './servers'
import {
  signInMachine,
  type LoginAnswer,
  type SignInContext,
  type SignInEvent,
} from './signInMachine'
import { expectSignOnReturn, takeSignOnMark } from './signOnReturn'
import { awaitSignOnLink, openSignOnWindow } from './signOnWindow'
import { askForSignOnPage, exchangeSignOnCode } from './singleSignOn'
import type { TeamsContext } from '../teamsStore'
import { useTestMode } from '../useTestMode'

/** The localStorage key for the organisation of the last sign-in. */
const LAST_ORGANISATION = 'organisation'

/** The session store: the signed-in user, sign-in and sign-out. */
export const useAuthkitStore = defineStore('authkit', () => {
  const authData = shallowRef<Partial<LoginData>>({})
  const preloginData = shallowRef<PreloginData>({})
  const testMode = useTestMode()
  /** The sign-on page whose window the platform refused to open. */
  const failed_window_url = ref<string>()
  let teamsToken: () => Promise<string | undefined> = async () => undefined
  let teamsContext: (() => Promise<TeamsContext>) | undefined
  let isLaunchLinkRead = false
  let isRunning = false

  const platform = readPlatform()
  const isWeb = platform === 'web'
  const isIosSafari = readIsIosSafari()
  const device_tz_iana = computed(() => Intl.DateTimeFormat().resolvedOptions().timeZone)

  const statechart = createActor(
    provideInPlace<typeof signInMachine>(signInMachine, {
      actors: {
        checkForVerificationCode: fromPromise(async () => {
          // Read it only once, or a broken link would be retried for ever.
          if (isLaunchLinkRead) return {}
          isLaunchLinkRead = true
          return readLaunchLink(isWeb)
        }),
        checkForSSO: fromPromise(async () => entryDomainToTry()),
        transitionToTokenPage: fromPromise(async () => {
          if (isSignedIn.value) endSession()
          await go({ name: 'pre-login' }, { replace: true })
        }),
        transitionToLogin: fromPromise(() => go({ name: 'pre-login.login' })),
        transitionToCodePage: fromPromise(() => go('/code/', { replace: true })),
        loginPreLoaded: fromPromise(({ input }) => loginPreload({ entryDomain: input })),
        validateLoginInfo: fromPromise(({ input: { credentials, deviceid } }) => {
          return deviceid
            ? signIn.loginPanel({ ...credentials, device: deviceid })
            : signIn.login(credentials)
        }),
        validateLogin: fromPromise(async ({ input: { timezone, deviceid } }) => {
          if (!HOSTDOMAIN.value) throw new Error('No booking server is chosen yet')
          const cookieduration = cookieDuration(deviceid)
          return signIn.validateToken({ token: token.value || undefined, timezone, cookieduration })
        }),
        getSSOUrl: fromPromise(({ input }) => askForSignOnPage(input, isWeb)),
        // Never resolves in a browser, which navigates away and returns with a fresh page load.
        getSSOCode: fromPromise(({ signal }) =>
          isWeb ? new Promise(() => {}) : awaitSignOnLink(signal),
        ),
        exchangeCodeForToken: fromPromise(({ input }) =>
          exchangeSignOnCode(input, cookieDuration()),
        ),
        getTeamsAuthToken: fromPromise(async ({ input }) => {
          const jwt = input ?? (await teamsToken())
          if (!jwt) throw {} satisfies ServerError
          return jwt
        }),
        exchangeJwtForToken: fromPromise(({ input }) => exchangeJwtForToken(input)),
        checkpanelregistration: fromPromise(({ input }) => checkPanelRegistration(input)),
        checkpanelconfirmation: fromPromise(({ input }) => checkPanelConfirmation(input)),
        handleLogout: fromPromise(logOutOnServer),
      },
      actions: {
        checkForTestMode: () => {
          if (new URLSearchParams(launchAddress.query).has('testMode')) testMode.enableTestMode()
        },
        restoreStoredLoginInfo: (_, { deviceid }) => {
          const stored = keepsToken(deviceid) && localStorage.getItem('token')
          // Older versions of the client kept the token in browsers, too.
          if (!keepsToken(deviceid)) localStorage.removeItem('logintoken')
          holdToken(stored || undefined)
          setDbToken(localStorage.getItem('dbtoken'))
        },
        setLoginToken: (_, { answer, deviceid }) => {
          const logintoken = typeof answer === 'object' ? answer.logintoken : answer
          holdToken(logintoken)
          if (logintoken && keepsToken(deviceid)) localStorage.setItem('token', logintoken)
        },
        setAuthData: (_, { answer }) => {
          // The response may be just a token, or lack one: then the validated token stays valid.
          authData.value =
            typeof answer === 'object'
              ? { ...answer, logintoken: answer.logintoken || token.value }
              : { ...authData.value, logintoken: answer }
          const { dbtoken: organisation, preferredEntryUrl } = authData.value
          if (organisation) localStorage.setItem(LAST_ORGANISATION, organisation)
          setDbToken(preferredEntryUrl)
        },
        clearAuthData: () => {
          authData.value = {}
        },
        cleardbtoken: () => localStorage.removeItem('dbtoken'),
        handleSSOUrl: ({ context }, { url }) => {
          if (!isWeb) return openFailedWindow(url)
          if (isSignOnWanted(context)) expectSignOnReturn()
          // Unconfirmed link: forget its server, so that the next visit isn't redirected there.
          else localStorage.removeItem('dbtoken')
          location.assign(url)
        },
        cleanupGetSSOCode: takeSignOnMark,
      },
      guards: {
        isNotWeb: () => !isWeb,
        hasFirstPage: () => host().app().hasOpened,
        hasLoginInfo: () => !!token.value && !!HOSTDOMAIN.value,
        hasStoredLoginInfo: () => !!localStorage.getItem('dbtoken'),
        isSignOnWanted: ({ context }) => isSignOnWanted(context),
      },
    }),
  )
  const state = useChart(statechart)

  const ctx = computed(() => state.value.context)
  type Place = Parameters<typeof state.value.matches>[0]
  const inState = (place: Place) => computed(() => state.value.matches(place))
  const isAuthenticated = inState('authenticated')
  const ssoTerminationSimple = inState({ ssoTermination: 'simple' })
  const ssoTermination = inState('ssoTermination')
  const unauthenticating = inState('unauthenticating')
  const isSignOnFailed = inState({ unauthenticated: 'code_fail' })

  const token = computed(() => authData.value.logintoken ?? '')
  /** After a reload, a browser may have no token but its session's cookie alone. */
  const isSignedIn = computed(() => !!(token.value || personKey(authData.value)))
  /** The server ended the session, not the user. After signing in they return to their page. */
  const hasSessionEnded = ref(false)
  /** The outcome of the change that was in flight when the session ended. */
  const openChange = ref<OpenChange>()
  const login = shallowRef(new AbortController())
  watch(
    authData,
    (now, former) => {
      if (personKey(former) && personKey(former) !== personKey(now)) login.value.abort()
      if (login.value.signal.aborted && (now.logintoken || personKey(now)))
        login.value = new AbortController()
      if (!personKey(now)) return
      hasSessionEnded.value = false
      openChange.value = undefined
    },
    { flush: 'sync' },
  )
  const groupids = computed(() => authData.value.groupids ?? [])
  /** The entry domain in use. */
  const dbtoken = computed(
    () => preloginData.value.Token || authData.value.dbtoken || ctx.value.entrydomain,
  )
  const errorModalTitle = computed(() =>
    useIntlStore().t(
      state.value.matches({ unauthenticated: 'loginPreLoadedFail' })
        ? 'login.database-token-fail'
        : 'login.login-fail',
    ),
  )
  const errorMessage = computed(() => {
    const unknown = isSignOnFailed.value ? 'login.sso.fail' : 'login.exceptions.authentication.fail'
    return failureMessage(ctx.value.failure ?? {}, unknown)
  })
  const lookupMessage = computed(() => {
    const { lookupFailure } = ctx.value
    if (!lookupFailure) return ''
    // Use our own text: the server's message may not be in the user's language.
    return lookupFailure instanceof Error
      ? failureMessage(lookupFailure)
      : useIntlStore().t('login.database-token-fail')
  })

  /** Starts the statechart unless it is running already; true if this call started it. */
  function start() {
    if (isRunning) return false
    isRunning = true
    statechart.start()
    return true
  }

  function send(event: SignInEvent) {
    statechart.send(event)
  }

  /** Resolves with the login data as soon as somebody is signed in. */
  async function authenticated_promise() {
    // Deferred, so that `waitFor` has subscribed before the first transition.
    setTimeout(start)
    await waitFor(statechart, (next) => next.matches('authenticated'))
    return authData.value
  }

  function teamsLogin(
    getToken: () => Promise<string | undefined>,
    loadContext: () => Promise<TeamsContext>,
  ) {
    const wasRunning = isRunning
    const signedIn = authenticated_promise()
    teamsToken = getToken
    teamsContext = loadContext
    if (wasRunning) send({ type: 'TEAMS_AUTH', entrydomain: HOSTDOMAIN.value })
    else setTimeout(() => send({ type: 'TEAMS_AUTH' }))
    return signedIn
  }

  /** Signs a room panel in. */
  function deviceLogin(deviceid: string) {
    start()
    send({ type: 'SET_DEVICE_ID', deviceid })
    return authenticated_promise()
  }

  /** Finds the server for an entry domain or an e-mail address, and selects it. */
  async function loginPreload({ entryDomain }: { entryDomain: string }) {
    if (namesServer(entryDomain)) {
      const isKnown = isKnownServer(entryDomain)
      setDbToken(entryDomain)
      try {
        preloginData.value = await signIn.loginPreload(entryDomain)
      } catch (error) {
        // For an unknown server, a wrong address is more likely than an outage.
        if (error instanceof Error && !isKnown) throw { status: 404 }
        throw error
      }
    } else {
      const { data, url } = await signIn.loginPreloadUsingServersList(entryDomain)
      setDbToken(data.PreferredEntryUrl || url)
      preloginData.value = data
    }
    return preloginData.value
  }

  /** Switches to the new login token that the server returns after a settings change. */
  function validateToken(newToken: string, timezone?: string) {
    holdToken(newToken)
    send({ type: 'RE_INITIALIZE_APP', data: { timezone } })
  }

  /** The server no longer knows the session. */
  function loginRequired(change?: OpenChange) {
    openChange.value = change
    send({ type: 'VX3_LOGIN_REQUIRED' })
  }

  /** Resolves when the person is signed out, and rejects when the server could not be told. */
  async function doLogout() {
    send({ type: 'LOGOUT' })
    const done = await waitFor(statechart, (next) => !next.matches('unauthenticating'))
    if (done.matches('logoutFail')) throw new Error('The server could not be told to sign out')
  }

  function openFailedWindow(address: string) {
    failed_window_url.value = openSignOnWindow(address) ? undefined : address
  }

  function holdToken(logintoken: string | undefined) {
    authData.value = { ...authData.value, logintoken }
  }

  /** A browser has its session in a cookie that no script can read. */
  function keepsToken(deviceid?: string) {
    return !isWeb || !!deviceid
  }

  function cookieDuration(deviceid?: string) {
    return keepsToken(deviceid) ? COOKIE_DURATION.LONG : COOKIE_DURATION.SHORT
  }

  /** Clears a session that the server ended, and remembers the page to return to after sign-in. */
  function endSession() {
    keepRestoreLink(location.hash.slice(1), personKey(authData.value))
    hasSessionEnded.value = true
    authData.value = {}
    localStorage.removeItem('token')
    host().app().reInitializeApp()
  }

  /**
   * Whether single sign-on may complete without confirmation. A link can name a stranger's
   * organisation, whose sign-on page silently signs the user in to the stranger's account. So a
   * domain from a link needs confirmation, unless it is the organisation of the last sign-in.
   */
  function isSignOnWanted({ isdomainfromlink }: SignInContext) {
    const organisation = preloginData.value.Token
    return !isdomainfromlink || organisation === localStorage.getItem(LAST_ORGANISATION)
  }

  /** Exchanges a Teams token for a login, and syncs the Teams language and the device's zone. */
  async function exchangeJwtForToken(jwt: string): Promise<LoginAnswer> {
    const login = await signIn.exchangeJwtForToken(jwt)
    holdToken(login.logintoken)
    try {
      const context = await teamsContext?.()
      if (!context) return login
      const zone = getDeviceTimezoneSignature()
      const renewed = await signIn.syncLocaleAndTimezone(context.app.locale, zone, cookieDuration())
      return renewed || login
    } catch {
      return login
    }
  }

  async function logOutOnServer(): Promise<LogoutAnswer | undefined> {
    const answer = await signIn.logout(token.value)
    localStorage.removeItem('token')
    // The session is over, even if its last page can't be shown.
    await go({ name: 'logout' }).catch(console.error)
    return answer && { ...answer, logouturl: safeAddress(answer.logouturl) }
  }

  return {
    state,
    ctx,
    start,
    send,
    authData,
    preloginData,
    failed_window_url,
    errorModalTitle,
    errorMessage,
    lookupMessage,

    platform,
    isWeb,
    isIosSafari,
    device_tz_iana,

    token,
    isSignedIn,
    loginSignal: computed(() => login.value.signal),
    hasSessionEnded,
    openChange,
    dbtoken,
    groupids,
    trackingToken: computed(() => authData.value.trackingtoken),
    trackingUrl: computed(() => authData.value.trackingurl),
    userid: computed(() => authData.value.userid),
    databaseid: computed(() => authData.value.databaseid),
    username: computed(() => authData.value.username),
    timezone: computed(() => authData.value.timezonecode || authData.value.timezone),
    language: computed(() => authData.value.language),
    isAdmin: computed(() => groupids.value.includes(1)),
    isScheduler: computed(() => groupids.value.includes(3)),

    isUnauthenticated: computed(() => !isAuthenticated.value),
    isLoginPreLoaded: inState({ unauthenticated: 'loginPreLoaded' }),
    isloginPreLoadedFailed: inState({ unauthenticated: 'loginPreLoadedFail' }),
    isLoginLoading: inState({ unauthenticated: { login: 'loading' } }),
    isLoginCredentialsValidating: inState({ unauthenticated: { login: 'validate' } }),
    isValidatingFailed: inState({ unauthenticated: { login: 'validateFail' } }),
    isLoginTokenValidating: inState('validatingToken'),
    isSignOnOffered: inState({ unauthenticated: 'code_offered' }),
    isSignOnFailed,
    isSSOState: inState({ unauthenticated: 'sso' }),
    isSSOStateFailed: inState({ unauthenticated: { sso: 'authenticatingSSOFail' } }),
    communicationError: inState('communicationError'),
    isLogoutFailed: inState('logoutFail'),
    ssoTerminationSimple,
    ssoTermination,
    unauthenticating: computed(() => unauthenticating.value || ssoTermination.value),
    is_device_auth: inState({ unauthenticated: { 'pre-login': 'device' } }),
    is_registration_state: inState({
      unauthenticated: { 'pre-login': { device: 'registration' } },
    }),
    is_confirmation_state: inState({
      unauthenticated: { 'pre-login': { device: 'confirmation' } },
    }),

    authenticated_promise,
    teamsLogin,
    deviceLogin,
    loginPreload,
    validateToken,
    loginRequired,
    doLogout,
    openFailedWindow,
    ...testMode,
  }
})
