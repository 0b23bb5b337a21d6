/*
 * Drives the sign-in store through whole flows, from an entry domain, a launch link or a sign-on
 * return to a signed-in person and out again. The demo server answers, except where `serve`
 * replaces the answer of one endpoint. What a page load would find, such as `launchAddress`,
 * localStorage and the sign-on mark, has to be set before the store starts. Transitions are
 * asynchronous, so tests wait for a state or for `authenticated_promise` before they send the next
 * event.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { createMemoryHistory, createRouter, type Router } from 'vue-router'
import { getUserProfile } from '@/core/endpoints/preferences'
import { provideHost } from '@/core/host'
import { launchAddress } from '@/core/launchAddress'
import { provideRouter } from '@/core/navigation'
import { serve, serveDemo, type AskedRequest } from '@/core/testing'
import { createPinia, setActivePinia } from 'pinia'
import { signedInPerson } from '../onOtherPerson'
import { forgetOthersRestoreLink } from './launchLink'
import { useAuthkitStore } from './authkitStore'
import { expectSignOnReturn, takeSignOnMark } from './signOnReturn'

/**
 * Refusals of either kind come with status 401. This type is what tells an ended session from a
 * request that was merely turned down.
 */
const ended = { type: 'VX3.LoginRequiredException', message: 'Please sign in' }
/**
 * Returns a function, so that each request gets a new Response: a body can be read only once.
 */
const refusal = (body: object) => () => Response.json(body, { status: 401 })
/**
 * `fetch` rejects with a TypeError when no answer arrives at all, in contrast to an HTTP error
 * status.
 */
const unreachable = () => {
  throw new TypeError('Failed to fetch')
}
const login = {
  type: 'SUBMIT',
  entryDomain: 'demo',
  email: 'employee@demo.example',
  password: 'demo',
  timezone: '',
  locale: 'en',
} as const

let router: Router
const reInitializeApp = vi.fn()

beforeEach(async () => {
  const component = { render: () => null }
  // Only routes marked `signedIn` are remembered as pages to return to. The memory history leaves
  // `location` alone, so a test that needs the hash sets it itself.
  router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/', name: 'authenticated', component, meta: { signedIn: true } },
      { path: '/settings', name: 'settings', component, meta: { signedIn: true } },
      { path: '/auth', name: 'pre-login', component },
      { path: '/auth/login/:entry_domain?', name: 'pre-login.login', component },
      { path: '/code/:rest(.*)*', name: 'code', component },
      { path: '/logout', name: 'logout', component },
    ],
  })
  await router.push('/')
  provideRouter(router)
  reInitializeApp.mockReset()
  provideHost({
    authkit: useAuthkitStore,
    app: () => ({
      ready: async () => {},
      resetPath() {},
      openLink() {},
      actionUrl: null,
      hasOpened: true,
      takeActionUrl: () => null,
      reInitializeApp,
      logout: async () => {},
    }),
  })
  // Both outlive a test, and a leftover link would steer the next start.
  launchAddress.route = ''
  location.hash = ''
  await serveDemo()
})

// Stop the store, so that its pending work doesn't leak into the next test.
afterEach(() => useAuthkitStore().$dispose())

/** Simulates a page reload. */
function reload() {
  // With a new Pinia, `useAuthkitStore()` builds a new store, while localStorage and
  // `launchAddress` stay as they were.
  setActivePinia(createPinia())
  const authkit = useAuthkitStore()
  authkit.start()
  return authkit
}

/**
 * Opens the password form of an organisation. `start()` may run on a store that has already
 * started, which the test with the failing password page relies on.
 */
async function openLogin(entrydomain = 'demo') {
  const authkit = useAuthkitStore()
  authkit.start()
  authkit.send({ type: 'SET_DB_TOKEN', entrydomain })
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('pre-login.login'))
  // The route alone isn't enough: the form accepts a sign-in once its loading is over.
  await vi.waitFor(() => expect(authkit.isLoginLoading).toBe(false))
  return authkit
}

async function signIn() {
  const authkit = await openLogin()
  authkit.send(login)
  await authkit.authenticated_promise()
  return authkit
}

/** Waits until the entry domain form is shown and nothing is loading. */
function expectForm(authkit: ReturnType<typeof useAuthkitStore>) {
  const form = { unauthenticated: { 'pre-login': 'standard' } }
  return vi.waitFor(() => expect(authkit.state.value).toEqual(form))
}

test('a wrong password is told, the right one signs in, and a reload keeps it so', async () => {
  const authkit = await openLogin()
  authkit.send({ ...login, password: 'wrong' })
  await vi.waitFor(() => expect(authkit.isValidatingFailed).toBe(true))
  expect(authkit.errorMessage).toContain('password')

  authkit.send({ type: 'CANCEL' })
  authkit.send(login)
  expect(await authkit.authenticated_promise()).toMatchObject({ username: expect.any(String) })
  // In the browser the token isn't written to localStorage, so the reload below has to manage
  // without it. The phone app does keep it there.
  expect(localStorage.getItem('token')).toBeNull()

  localStorage.setItem('logintoken', 'left by an older version')
  const reloaded = reload()
  await reloaded.authenticated_promise()
  expect(reloaded.userid).toBe(authkit.userid)
  expect(localStorage.getItem('logintoken')).toBeNull()
})

test('a sign-in that the server never heard of says so in words that help', async () => {
  const authkit = await openLogin()
  serve('UsersWS.svc/Login', unreachable)
  authkit.send(login)
  await vi.waitFor(() => expect(authkit.isValidatingFailed).toBe(true))
  // No answer arrived, so there are no words from the server to show, and the text has to come
  // from the client.
  expect(authkit.errorMessage).toContain('server')
})

test('an unknown organisation leads back to the entry domain, and a link to it is tried once', async () => {
  const asked = serve('LoginPreLoaded', 404)
  launchAddress.route = '/auth/login/nowhere'
  const authkit = useAuthkitStore()
  authkit.start()
  await expectForm(authkit)
  // A bare name in a link is looked up without a press. The single request shows that returning to
  // the form doesn't follow the link again.
  expect(asked.map(({ body }) => body)).toEqual([{ entryDomain: 'nowhere' }])
  expect(localStorage.getItem('dbtoken')).toBeNull()
  // Without a message, the form would seem to have ignored the input.
  expect(authkit.lookupMessage).toBeTruthy()
  serve('LoginPreLoaded', { Token: 'demo' })
  authkit.send({ type: 'SET_DB_TOKEN', entrydomain: 'demo' })
  // The old message goes as soon as the new lookup begins, not when its answer arrives.
  expect(authkit.lookupMessage).toBe('')
})

test('a password page that can’t be fetched is told, and not asked for again for ever', async () => {
  // The lookup succeeds, but the navigation to the password page fails, as when the page's code
  // can't be loaded.
  const stop = router.beforeEach(({ name }) => {
    if (name === 'pre-login.login') throw new TypeError('Failed to fetch')
  })
  const asked = serve('LoginPreLoaded', { Token: 'demo' })
  const authkit = useAuthkitStore()
  authkit.start()
  authkit.send({ type: 'SET_DB_TOKEN', entrydomain: 'demo' })
  await vi.waitFor(() => expect(authkit.lookupMessage).toContain('server'))
  await expectForm(authkit)
  // Had the failed navigation led back into the lookup, there would be further requests here.
  expect(asked).toHaveLength(1)
  stop()
  // The same store recovers once the page can be loaded; no reload is needed.
  await openLogin()
})

test('an address where nobody answers is called unknown', async () => {
  serve('LoginPreLoaded', unreachable)
  const authkit = useAuthkitStore()
  authkit.start()
  await expectForm(authkit)
  // A typed domain is looked up even if it names a server unknown to the client. When that fails,
  // the message blames the name and not the connection.
  authkit.send({ type: 'SET_DB_TOKEN', entrydomain: 'nowhere.example' })
  await vi.waitFor(() => expect(authkit.lookupMessage).toBe('We can’t find this organisation'))
})

test('of two tokens in a row, as for a new language and a new zone, the newest stays', async () => {
  const authkit = await signIn()
  // Echoes the request, so that the final state shows which of the two validations won. The first
  // sends no zone and would leave `UTC`.
  serve('ValidateLoginToken', ({ body }: AskedRequest) => {
    const { token, timezone = 'UTC' } = body as { token: string; timezone?: string }
    return { logintoken: token, timezonecode: timezone }
  })
  // Neither call is awaited, so the second begins while the first is still under way.
  authkit.validateToken('with the language')
  authkit.validateToken('with the zone', 'Paris')
  await authkit.authenticated_promise()
  expect(authkit).toMatchObject({ token: 'with the zone', timezone: 'Paris' })
})

test('a validation that answers without a token, or with a new one alone, keeps people in', async () => {
  const authkit = await openLogin()
  const person = { userid: 7, dbtoken: 'demo', language: 'de' }
  serve('UsersWS.svc/Login', { logintoken: 'of the sign-in' })
  // The answers are used in turn: first a person without a token, then a bare string, which is a
  // new token without a person.
  serve('ValidateLoginToken', person, 'renewed')
  authkit.send(login)
  // The validation named no token, so the one from the sign-in is kept beside the person's data.
  expect(await authkit.authenticated_promise()).toEqual({ ...person, logintoken: 'of the sign-in' })

  authkit.validateToken('of the settings')
  // The bare string replaces only the token. The person's data stays, and `renewed` wins over the
  // token that was sent for validation.
  expect(await authkit.authenticated_promise()).toEqual({ ...person, logintoken: 'renewed' })

  // After a reload no token is left. If the server insists on one, the person signs in again.
  serve('ValidateLoginToken', person)
  const reloaded = reload()
  await reloaded.authenticated_promise()
  reloaded.loginRequired()
  await vi.waitFor(() => expect(reloaded.authData).toEqual({}))
  expect(reInitializeApp).toHaveBeenCalledOnce()
})

test('a server out of reach keeps the session waiting for another try', async () => {
  await signIn()
  serve('ValidateLoginToken', unreachable)
  const authkit = reload()
  await vi.waitFor(() => expect(authkit.communicationError).toBe(true))

  serve('ValidateLoginToken', { logintoken: 't' })
  // Trying again validates in the same store, without a new sign-in.
  authkit.send({ type: 'RETRY' })
  await authkit.authenticated_promise()
  expect(authkit.token).toBe('t')
})

test('a session that the server ended leads to the sign-in, and the page is remembered', async () => {
  const authkit = await signIn()
  // Read now, because the key is empty once the session has ended.
  const person = signedInPerson()
  await router.push('/settings')
  location.hash = '#/settings'
  serve('GetUserProfile', refusal(ended))
  // Two requests fail together, as on a page that loads several things. The application must still
  // be initialised again only once.
  const failures = [1, 2].map(() => getUserProfile())
  expect((await Promise.allSettled(failures)).map(({ status }) => status)).toEqual([
    'rejected',
    'rejected',
  ])

  await vi.waitFor(() => expect(router.currentRoute.value.path).toMatch(/^\/auth/))
  expect(authkit.token).toBe('')
  expect(reInitializeApp).toHaveBeenCalledOnce()
  expect(localStorage.getItem('app_url_open')).toBe('/settings')
  // The same person's key leaves the link in place; a different key removes it, so that nobody
  // lands on a page that someone else had open.
  forgetOthersRestoreLink(person)
  expect(localStorage.getItem('app_url_open')).toBe('/settings')
  forgetOthersRestoreLink('8_acme')
  expect(localStorage.getItem('app_url_open')).toBeNull()

  // A late failure from the old session doesn't close the login form.
  await vi.waitFor(() => expect(router.currentRoute.value.name).toBe('pre-login.login'))
  await vi.waitFor(() => expect(authkit.isLoginLoading).toBe(false))
  const before = authkit.state
  await getUserProfile().catch(() => {})
  expect(authkit.state.value).toEqual(before.value)
})

test('the sign-in page comes also when another page was just being opened', async () => {
  const authkit = await signIn()
  await router.push('/settings')
  // The sign-in page's texts are still loading.
  let arrive = () => {}
  const texts = new Promise<void>((resolve) => (arrive = resolve))
  // Holds back the navigation to the sign-in page until `arrive()` is called, and refuses the
  // start page to anyone without a token.
  router.beforeEach(async ({ name }) => {
    if (name === 'pre-login') await texts
    return name !== 'authenticated' || !!authkit.token
  })
  authkit.loginRequired()
  await vi.waitFor(() => expect(authkit.token).toBe(''))
  // This newer navigation cancels the one that is waiting, and is then refused itself because the
  // token is gone. Without another attempt by the store, the person would be left on the settings
  // page.
  await router.push('/')
  arrive()
  await vi.waitFor(() => expect(router.currentRoute.value.path).toMatch(/^\/auth/), 3000)
})

test('signing out forgets who was there, and as long as the server isn’t told, they stay', async () => {
  const authkit = await signIn()
  const refused = { message: 'The session store is full' }
  const tries = 8
  // Eight refusals in a row, then one success. The store has to accept a new attempt after every
  // failure.
  serve('Logout2', ...Array.from({ length: tries }, () => refusal(refused)), {})
  for (let index = 0; index < tries; index++) {
    await expect(authkit.doLogout()).rejects.toThrow()
    expect(authkit.isLogoutFailed).toBe(true)
    expect(authkit.ctx.failure).toMatchObject(refused)
    // The server may still hold the session, so the person stays signed in here and can try again.
    expect(authkit.token).not.toBe('')
  }
  await authkit.doLogout()
  expect(authkit.authData).toEqual({})
})

test('signing out of a session that has ended already is no failure', async () => {
  const authkit = await signIn()
  // This is a 401 like the refusals in the test above, but its type says that the session is gone,
  // which is what signing out was meant to achieve. So `doLogout` resolves.
  serve('Logout2', refusal(ended))
  await authkit.doLogout()
  await vi.waitFor(() => expect(authkit.token).toBe(''))
})

test('the end of single sign-on is offered only at a safe address', async () => {
  const authkit = await signIn()
  // `safeAddress` accepts https, or http on localhost, so this address is dropped and the end of
  // single sign-on is shown without it.
  serve('Logout2', { ssoterminated: true, logouturl: 'javascript:alert(1)' })
  await authkit.doLogout()
  expect(authkit.ssoTerminationSimple).toBe(true)

  // Leftover requests of the old session are refused now; that must not change the state.
  authkit.loginRequired()
  expect(authkit.ssoTerminationSimple).toBe(true)

  authkit.send({ type: 'LOGIN' })
  expect(authkit.ssoTermination).toBe(false)
  // Going back to the sign-in also forgets the organisation, so that another one can be named.
  expect(localStorage.getItem('dbtoken')).toBeNull()
})

test.each([
  ['an unsafe address', 'http://sign-on.example/'],
  ['a failure', 503],
])('%s for the sign-on page can be tried again or given up', async (_, answer) => {
  // A string is the server's answer and a number its status. Plain http is accepted only for
  // localhost, so the address ends in the same failed state as the 503.
  serve('MsSsoLoginUrl', answer)
  const authkit = useAuthkitStore()
  authkit.start()
  authkit.send({ type: 'SET_DB_TOKEN', entrydomain: 'sso' })
  await vi.waitFor(() => expect(authkit.isSSOStateFailed).toBe(true))

  // This organisation takes passwords too, so giving up leads to its login form and not back to
  // the entry domain.
  authkit.send({ type: 'SSO_CLOSE' })
  await vi.waitFor(() =>
    expect(authkit.state.value).toEqual({ unauthenticated: { login: { loaded: 'sso' } } }),
  )
})

test('whoever gives up a sign-on that is their only way in can name another organisation', async () => {
  const asked = serve('MsSsoLoginUrl', 503)
  // With `alwaysusesso` there is no password form to fall back on, so closing has to lead to the
  // entry domain form.
  serve('LoginPreLoaded', { Token: 'sso', Tenant: 'identity', alwaysusesso: true })
  const authkit = useAuthkitStore()
  authkit.start()
  authkit.send({ type: 'SET_DB_TOKEN', entrydomain: 'sso' })
  await vi.waitFor(() => expect(authkit.isSSOStateFailed).toBe(true))
  authkit.send({ type: 'SSO_CLOSE' })
  await expectForm(authkit)
  // A second request would mean that the form had sent the person straight back to the sign-on
  // they gave up.
  expect(asked).toHaveLength(1)
})

/**
 * Builds a sign-on return whose parts reach `VerifyCode` as the token `acme`, the code `code` and
 * the id `id`. The issuer is a whole address, so it is encoded to keep its slashes from splitting
 * the route. It defaults to the page's own server, since a code from an unknown one is ignored.
 */
const signOnReturn = (issuer = location.origin) =>
  `/code/true/acme/${encodeURIComponent(issuer)}/code/id`

test('the sign-on return that this tab has asked for is exchanged at once, and never stored', async () => {
  localStorage.setItem('dbtoken', 'demo')
  // Sets the mark that this tab went to the sign-on page. Without it, the return would wait for a
  // press.
  expectSignOnReturn()
  launchAddress.route = signOnReturn()
  const asked = serve('VerifyCode', { logintoken: 'x' })
  serve('ValidateLoginToken', { logintoken: 'y' })
  const authkit = useAuthkitStore()
  await authkit.authenticated_promise()
  expect(asked[0].body).toMatchObject({ token: 'acme', code: 'code', id: 'id' })
  // The return route holds the code, so it must not become the page to open after the sign-in.
  expect(localStorage.getItem('app_url_open')).toBeNull()
  // The mark is used up, so a second return link counts as unexpected.
  expect(takeSignOnMark()).toBe(false)
})

test.each([
  refusal({ type: 'VX3.LicenceException', message: 'Your account is locked.' }),
  undefined,
])('a sign-in whose token is refused at once is told, and not begun again', async (answer) => {
  localStorage.setItem('dbtoken', 'sso')
  expectSignOnReturn()
  launchAddress.route = signOnReturn()
  serve('VerifyCode', { logintoken: 'x' })
  serve('ValidateLoginToken', answer)
  // The stored organisation signs on through this endpoint. A request to it would start the loop
  // that this test rules out.
  const asked = serve('MsSsoLoginUrl', 503)
  const authkit = useAuthkitStore()
  authkit.start()
  await vi.waitFor(() => expect(authkit.isSignOnFailed).toBe(true))
  // A refusal is shown in the server's words. The empty answer has none, so the client's own text
  // about the sign-on appears.
  expect(authkit.errorMessage).toMatch(answer ? 'Your account is locked.' : 'sign-on')
  authkit.send({ type: 'CANCEL' })
  await expectForm(authkit)
  expect(authkit.token).toBe('')
  expect(asked).toEqual([])
})

test('a sign-on return that nobody here has asked for waits for a press, and a session goes on', async () => {
  const { userid } = await signIn()
  launchAddress.route = signOnReturn()
  // The first code exchange is refused and the second succeeds. The reload that declines must use
  // up neither answer.
  const asked = serve('VerifyCode', refusal({ message: 'This code is too old.' }), {
    logintoken: 'stranger',
  })
  const isOffered = (authkit: ReturnType<typeof useAuthkitStore>) =>
    vi.waitFor(() => expect(authkit.isSignOnOffered).toBe(true))

  // `launchAddress` still holds the return, so each reload offers it again. Declining goes on with
  // the existing session and never sends the code.
  const declining = reload()
  await isOffered(declining)
  declining.send({ type: 'CANCEL' })
  await declining.authenticated_promise()
  expect(declining.userid).toBe(userid)
  expect(asked).toEqual([])

  const failing = reload()
  await isOffered(failing)
  failing.send({ type: 'CONFIRM' })
  await vi.waitFor(() => expect(failing.isSignOnFailed).toBe(true))
  expect(failing.errorMessage).toBe('This code is too old.')
  failing.send({ type: 'CANCEL' })
  await failing.authenticated_promise()
  // A failed exchange leaves the earlier session intact, and cancelling the message returns to it.
  expect(failing.userid).toBe(userid)

  const changing = reload()
  await isOffered(changing)
  // Replaced only now, because the two reloads before had to validate the session of the person
  // already signed in.
  const validated = serve('ValidateLoginToken', { logintoken: 'stranger', userid: 99 })
  changing.send({ type: 'CONFIRM' })
  await changing.authenticated_promise()
  // The first token validated after the press is the one from the code, so the old session isn't
  // resumed in between.
  expect(validated[0].body).toMatchObject({ token: 'stranger' })
  expect(changing.userid).toBe(99)
})

test('whoever comes back from the sign-on page without a sign-on is not sent there again', async () => {
  // The mark is set but the address holds no return, as when somebody leaves the sign-on page with
  // the back button.
  expectSignOnReturn()
  localStorage.setItem('dbtoken', 'sso')
  const asked = serve('MsSsoLoginUrl', 503)
  await expectForm(reload())
  expect(asked).toEqual([])
  // The first reload used up the mark, so this one goes to the sign-on as usual and meets the 503.
  const authkit = reload()
  await vi.waitFor(() => expect(authkit.isSSOStateFailed).toBe(true))
})

test('a code that signs nobody in is told, and nobody is sent to the sign-on page again', async () => {
  expectSignOnReturn()
  localStorage.setItem('dbtoken', 'sso')
  launchAddress.route = signOnReturn()
  // The server accepts the code but answers with nothing, so there is no token to go on with.
  serve('VerifyCode', undefined)
  const authkit = useAuthkitStore()
  authkit.start()
  await vi.waitFor(() => expect(authkit.isSignOnFailed).toBe(true))
  expect(authkit.errorMessage).toContain('sign-on')
  authkit.send({ type: 'CANCEL' })
  await expectForm(authkit)
  // The organisation was not at fault, so it stays remembered for the next visit.
  expect(localStorage.getItem('dbtoken')).toBe('sso')
})

test.each([
  ['that names a stranger’s server', signOnReturn('https://evil.example')],
  ['that can’t be read', '/code/true/%E0%A4%A/x/code/id/'],
  ['that is cut off', '/code/true/acme'],
])('a sign-on return %s leads to the sign-in page', async (_, route) => {
  // With the mark set, a readable return from a known server would be exchanged at once. So it is
  // the route itself that prevents the request here.
  expectSignOnReturn()
  launchAddress.route = route
  const asked = serve('VerifyCode', { logintoken: 'x' })
  await expectForm(reload())
  expect(asked).toEqual([])
})

test('a link to a server that nobody knows asks and stores nothing, and only fills the form', async () => {
  launchAddress.route = '/auth/login/evil.example'
  const asked = serve('LoginPreLoaded', {})
  const authkit = reload()
  await expectForm(authkit)
  // The name is only a suggestion in the form. A request to that server has to wait until the
  // person submits it.
  expect(authkit.ctx.suggesteddomain).toBe('evil.example')
  expect(asked).toEqual([])
  expect(localStorage.getItem('dbtoken')).toBeNull()
})

test.each(['nowhere', 'evil.example', 'acme.booking.example.com'])(
  'whoever is signed in stays so, also when a link names “%s”',
  async (entry) => {
    const { userid } = await signIn()
    launchAddress.route = `/auth/login/${entry}`
    // If the link were followed, this 404 would lead to the entry domain form. An existing session
    // takes precedence, so the lookup isn't made at all.
    const asked = serve('LoginPreLoaded', 404)
    const authkit = reload()
    await authkit.authenticated_promise()
    expect(authkit.userid).toBe(userid)
    expect(authkit.ctx.suggesteddomain).toBeUndefined()
    expect(asked).toEqual([])
  },
)

test('in Teams its sign-on token signs in, in the language that Teams shows', async () => {
  // The claims are the middle part of the token, as in any JWT. The parts around them are mere
  // placeholders.
  const claims = btoa(JSON.stringify({ verified_primary_email: ['employee@demo.example'] }))
  const asked = serve('MobileWS.svc/SaveSettings', undefined)
  const getToken = vi.fn(async () => `header.${claims}.demo`)
  const authkit = useAuthkitStore()
  // The token and the context come in as functions, so the test needs no Teams around it.
  await authkit.teamsLogin(getToken, async () => ({ app: { locale: 'de' } }))
  expect(authkit.username).toContain('employee')
  expect(asked[0].body).toMatchObject({ language: 'de' })
  // One token has to do for the whole sign-in, including the change of language.
  expect(getToken).toHaveBeenCalledOnce()
})

test('whoever Teams can’t sign in is told, and can name the organisation', async () => {
  // The first attempt gets no token from Teams. The second gets one, which the server then
  // refuses.
  const tokens = [undefined, 'header.e30=.demo']
  const authkit = useAuthkitStore()
  const signedIn = authkit.teamsLogin(
    async () => tokens.shift(),
    async () => ({ app: { locale: 'en' } }),
  )
  // This rejects when the store is disposed, since nobody signs in.
  signedIn.catch(() => {})
  await vi.waitFor(() => expect(authkit.isSignOnFailed).toBe(true))
  expect(authkit.errorMessage).toContain('sign-on')
  authkit.send({ type: 'CANCEL' })
  await expectForm(authkit)

  serve('JwtTokenExchange', refusal({ message: 'You have no account here.' }))
  // Naming the organisation starts a second attempt with Teams, not a password form. This time the
  // server gives a reason, and its words are shown.
  authkit.send({ type: 'SET_DB_TOKEN', entrydomain: 'demo' })
  await vi.waitFor(() => expect(authkit.errorMessage).toBe('You have no account here.'))
})

/**
 * What the mocked phone plugin reports, and the listeners that the store has registered with it.
 */
const phone: { launchUrl?: string; listeners: ((event: { url: string }) => void)[] } = {
  listeners: [],
}
// Vitest moves this call above the imports. The factory therefore uses `phone` only inside
// functions, which run after the constant has been set.
vi.mock('@capacitor/app', () => ({
  App: {
    getLaunchUrl: async () => phone.launchUrl && { url: phone.launchUrl },
    addListener: async (_: string, heard: (event: { url: string }) => void) => {
      phone.listeners.push(heard)
      return { remove: async () => {} }
    },
  },
}))

function startPhoneApp(launchUrl?: string) {
  // The list is replaced, so that `openLink` finds the listener of the new store and not one from
  // an earlier start.
  Object.assign(phone, { launchUrl, listeners: [] })
  // Has to come before the store is created, since the platform is read from this global.
  vi.stubGlobal('Capacitor', { getPlatform: () => 'ios' })
  // Returning null is what a browser does when it blocks a new window.
  const open = vi.spyOn(window, 'open').mockReturnValue(null)
  onTestFinished(() => open.mockRestore())
  const authkit = useAuthkitStore()
  authkit.start()
  return { authkit, open }
}

async function openLink(url: string) {
  // The store registers its listener asynchronously, and a link sent earlier would be lost.
  // Exactly one is expected, so a second registration fails here.
  await vi.waitFor(() => expect(phone.listeners).toHaveLength(1))
  phone.listeners[0]({ url })
}

test('in the phone app the token is kept, and a link from the browser completes the sign-on', async () => {
  serve('VerifyCode', { logintoken: 'kept' })
  serve('ValidateLoginToken', { logintoken: 'kept' })
  const { authkit, open } = startPhoneApp()
  authkit.send({ type: 'SET_DB_TOKEN', entrydomain: 'sso' })
  // The person named the organisation in the app, so the returning link completes the sign-on
  // without a press.
  await openLink(`fennoro://#${signOnReturn().replace('true', 'false')}`)
  // The window didn't open, so its address is kept for the person to open by hand.
  expect(authkit.failed_window_url).toBe(open.mock.calls[0][0])
  await authkit.authenticated_promise()
  expect(localStorage.getItem('token')).toBe('kept')
})

test('a sign-on that only a link has begun waits for a press, unless one was there before', async () => {
  serve('VerifyCode', { logintoken: 'x' })
  serve('ValidateLoginToken', { logintoken: 'x', dbtoken: 'sso' })
  const link = 'https://booking.example.com/#/auth/login/sso'
  const code = `fennoro://#${signOnReturn().replace('true', 'false')}`
  const first = startPhoneApp(link).authkit
  await openLink(code)
  // Here a link chose the organisation and nobody has signed on in this app before, so the code
  // must not be exchanged unasked.
  await vi.waitFor(() => expect(first.isSignOnOffered).toBe(true))
  first.send({ type: 'CONFIRM' })
  await first.authenticated_promise()

  // As after a sign-out.
  localStorage.removeItem('dbtoken')
  setActivePinia(createPinia())
  // The same link and code again, now without a press: the app still knows of the earlier sign-on,
  // although `dbtoken` is gone.
  const next = startPhoneApp(link).authkit
  await openLink(code)
  await next.authenticated_promise()
})

test('the phone app stays signed in where the server doesn’t repeat the token', async () => {
  localStorage.setItem('dbtoken', 'demo')
  localStorage.setItem('token', 'kept')
  const asked = serve('ValidateLoginToken', { userid: 7, dbtoken: 'demo' })
  const { authkit } = startPhoneApp()
  await authkit.authenticated_promise()
  expect(asked[0].body).toMatchObject({ token: 'kept' })
  // The answer names no token, so the one that was sent stays valid and stays stored for the next
  // start.
  expect(authkit.token).toBe('kept')
  expect(localStorage.getItem('token')).toBe('kept')
})

test('only odd clicks and touches count towards test mode', () => {
  const authkit = useAuthkitStore()
  // `buttons` is a bit mask: 1 is the left button alone, an ordinary click, which doesn't count.
  authkit.incrementTestModeCounter(new MouseEvent('click', { button: 0, buttons: 1 }))
  for (let touch = 0; touch < 4; touch++) authkit.incrementTestModeCounterTouch(new Event('touch'))
  // Four touches have counted. If the ordinary click had counted too, this would be the fifth and
  // test mode would be on.
  expect(authkit.isTestMode).toBe(false)
  // With `buttons` at 3, the left and right buttons are held together. This click counts as the
  // fifth and turns test mode on; the touch after it turns it off again.
  authkit.incrementTestModeCounter(new MouseEvent('click', { button: 0, buttons: 3 }))
  expect(authkit.isTestMode).toBe(true)
  authkit.incrementTestModeCounterTouch(new Event('touch'))
  expect(authkit.isTestMode).toBe(false)
})
