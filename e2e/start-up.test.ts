import { expect, test, type Page } from '@playwright/test'
import { chooseOrganisation, openSignedIn, ownOrganisation, signIn } from './people'

async function setFlags(page: Page, flags: Record<string, string>) {
  await page.route('**/GetFeatureFlags', async (route) => {
    const response = await route.fetch()
    await route.fulfill({ response, json: { ...(await response.json()), ...flags } })
  })
}

const retry = { name: 'Try again' }

test('the start page asks for the session and what the agenda stands on, nothing twice', async ({
  page,
}) => {
  const asked: string[] = []
  // Reporting reads say in a header what they ask for.
  page.on('request', (request) =>
    asked.push([request.url(), request.postData(), request.headers().filter].join()),
  )
  await page.addInitScript(() => {
    Object.defineProperty(window, 'firstReads', {
      configurable: true,
      get: () => Reflect.get(window, 'noted'),
      set(reads) {
        Object.assign(window, { noted: reads })
      },
    })
  })
  // Where nobody else changes settings meanwhile, which would rightly be read again.
  await openSignedIn(page, '', ownOrganisation())
  await expect(page.getByText('Service design critique').first()).toBeVisible()
  const reads = asked.filter((each) => /Services|webapi|signed-in-/.test(each))
  expect(reads.length).toBeGreaterThan(17)
  expect(reads.filter((each, index) => reads.indexOf(each) < index)).toEqual([])
  // The application has taken up all answers: neither side asks for what the other doesn't know.
  const left = await page.evaluate(() => {
    const { noted } = window as unknown as { noted: Map<string, unknown> }
    return { reads: [...noted.keys()], isHeld: 'sessionCheck' in window || 'firstReads' in window }
  })
  expect(left).toEqual({ reads: [], isHeld: false })
})

test('a start page without its script says so, and one without a style sheet fetches it again', async ({
  page,
}) => {
  await page.route('**/index-*.js', (route) => route.abort(), { times: 1 })
  await page.goto('')
  await expect(page.getByRole('alert')).toContainText('We can’t reach the booking server')
  await page.route('**/index-*.css', (route) => route.abort(), { times: 2 })
  await page.getByRole('button', retry).click()
  const form = page.getByRole('button', { name: 'Continue' })
  await expect(form).toBeVisible()
  await expect(form).toHaveCSS('border-radius', '8px')
})

test('failed loads are told once and tried again together', async ({ page }) => {
  await page.route('**/GetFeatureFlags', (route) => route.abort(), { times: 1 })
  await page.route('**/GetLookAndFeel', (route) => route.fulfill({ status: 503 }), { times: 1 })
  await openSignedIn(page, '#/settings/about')
  const dialog = page.getByRole('dialog', { name: 'Your account couldn’t be prepared' })
  await expect(page.getByText('Preparing your account, 70%').first()).toBeVisible()
  await dialog.getByRole('button', retry).click()
  await expect(page.getByRole('main')).toBeVisible()
  await expect(dialog).toBeHidden()
  await expect(page).toHaveURL(/#\/settings\/about$/)
})

test('the agenda doesn’t wait for what only menus and other pages need, and these do', async ({
  page,
  isMobile,
}) => {
  test.skip(!isMobile, 'Wide pages show such menus around them')
  let isBroken = true
  await page.route(/getdata\/forms|km=scheduler|GetMenu/, (route) =>
    isBroken ? route.abort() : route.continue(),
  )
  const hasFailed = page.waitForEvent('requestfailed', (asked) => /data\/forms/.test(asked.url()))
  await openSignedIn(page)
  await expect(page.getByText('Service design critique').first()).toBeVisible()
  await expect(page.getByText('Missing translation')).toHaveCount(0)
  await hasFailed
  await page.waitForTimeout(500)
  await expect(page.getByText('The page didn’t open')).toHaveCount(0)
  await page.getByRole('button', { name: 'New reservation' }).click()
  await expect(page.getByRole('alert').first()).toContainText('didn’t load')
  await expect(page.getByRole('button', { name: 'Meeting rooms' })).toHaveCount(0)
  await page.evaluate(() => (location.hash = '/week-view'))
  await expect(page.getByText('The page didn’t open').first()).toBeVisible()

  isBroken = false
  await page.getByRole('button', retry).last().click()
  await expect(page.getByRole('button', { name: 'Meeting rooms' }).first()).toBeVisible()
  await page.evaluate(() => (location.hash = '/week-view?again'))
  await expect(page).toHaveURL(/week-view/)
  await expect(page.getByRole('main')).toBeVisible()

  // The parts that are here by now don't wait again, so the next start-up has to.
  await page.evaluate(() => (location.hash = '/logout'))
  await expect(page.getByRole('button', { name: 'Continue' })).toBeVisible()
  isBroken = true
  await chooseOrganisation(page)
  await signIn(page)
  const dialog = page.getByRole('dialog', { name: 'Your account couldn’t be prepared' })
  await expect(dialog).toBeVisible()
  isBroken = false
  await dialog.getByRole('button', retry).click()
  await expect(page.getByRole('main')).toBeVisible()
})

test('when not even the agenda opens, there is a way to try again', async ({ page }) => {
  let isBroken = true
  await page.route('**/signed-in-*.js', (route) => (isBroken ? route.abort() : route.continue()))
  await openSignedIn(page)
  await expect(
    page.getByRole('heading', { name: 'The application couldn’t be opened' }),
  ).toBeVisible()
  isBroken = false
  await page.getByRole('button', retry).click()
  await expect(page.getByRole('main')).toBeVisible()
})

test('who may not use the application can sign out, also when the first try fails', async ({
  page,
}) => {
  await setFlags(page, { 'FF-kestrune': '' })
  await openSignedIn(page)
  await expect(page.getByText('doesn’t use this application yet')).toBeVisible()
  await expect(page.getByRole('navigation')).toHaveCount(0)

  await page.route('**/Logout2', (route) => route.abort(), { times: 2 })
  const signOut = page.getByRole('button', { name: 'Sign out' })
  const dialog = page.getByRole('dialog', { name: 'You are still signed in' })
  await signOut.click()
  await dialog.getByRole('button', { name: 'Cancel' }).click()
  await signOut.click()
  await dialog.getByRole('button', retry).click()
  await expect(
    page.getByRole('button', { name: 'Continue' }).or(page.getByLabel('Password')),
  ).toBeVisible()
  await page.reload()
  await expect(page).toHaveURL(/#\/auth/)
})

for (const [title, read, answer] of [
  ['The application couldn’t be opened', 'GetUserProfile', { json: { profile_value: '{{' } }],
  ['Your account couldn’t be prepared', 'GetFeatureFlags', { status: 503 }],
] as const)
  test(`“${title}” has a way to sign out, also when the first try fails`, async ({ page }) => {
    await openSignedIn(page)
    await expect(page.getByRole('navigation')).toBeVisible()
    await page.route(`**/${read}`, (route) => route.fulfill(answer))
    await page.route('**/Logout2', (route) => route.abort(), { times: 1 })
    // Without it, the stored preferences are out of date.
    await page.evaluate(() => localStorage.removeItem('profile_hash'))
    await page.reload()
    await expect(page.getByRole('heading', { name: title })).toBeVisible()

    await page.getByRole('button', { name: 'Sign out' }).click()
    const dialog = page.getByRole('dialog', { name: 'You are still signed in' })
    await dialog.getByRole('button', { name: 'Cancel' }).click()
    await page.evaluate(() => (location.hash = '/logout'))
    await expect(page.getByRole('button', { name: 'Continue' })).toBeVisible()
    await page.reload()
    await expect(page).toHaveURL(/#\/auth/)
  })

test('a session that has only its cookie leads to all pages, and out again', async ({
  page,
  context,
}) => {
  await openSignedIn(page)
  await expect(page.getByRole('navigation')).toBeVisible()
  const session = (await context.cookies()).find(({ name }) => name === 'booking_session')
  await page.setExtraHTTPHeaders({ auth_token: String(session?.value) })
  await page.route('**/ValidateLoginToken', async (route) => {
    const response = await route.fetch()
    const { logintoken: _, ...json } = await response.json()
    await route.fulfill({ response, json })
  })
  await page.reload()
  await page.getByRole('navigation').getByText('Week').click()
  await expect(page).toHaveURL(/#\/week-view/)
  await page.unrouteAll()
  await page.goto('#/logout')
  await expect(page.getByRole('button', { name: 'Continue' })).toBeVisible()
  await page.reload()
  await expect(page).toHaveURL(/#\/auth/)
})

test('a privacy notice that can’t be reached lets people go on, and comes again', async ({
  page,
}) => {
  const notice = { en: 'Accept the notice', url: 'https://gone.example/', version: 1 }
  await page.route(notice.url, (route) => route.abort())
  await setFlags(page, { 'FF-privacy-notice': JSON.stringify(notice) })
  await openSignedIn(page)
  const goOn = page.getByRole('button', { name: 'Continue' })
  await expect(goOn).toBeVisible()
  await goOn.click()
  await expect(page.getByRole('navigation')).toBeVisible()
  await page.reload()
  await expect(goOn).toBeVisible()
})

test('a privacy notice is accepted once for each version', async ({ page }) => {
  const notice = (version: string, url = 'https://privacy.example/') => ({
    'FF-privacy-notice': JSON.stringify({ en: 'Accept the notice', url, version }),
  })
  const run = `${Date.now()}`
  await page.route('https://privacy.example/', (route) =>
    route.fulfill({ contentType: 'text/html', body: 'We keep what you book.' }),
  )
  await setFlags(page, notice(run))
  await openSignedIn(page)
  const accept = page.getByRole('button', { name: 'Accept the notice' })
  await expect(page.frameLocator('iframe').getByText('We keep what you book.')).toBeVisible()
  const saved = page.waitForResponse('**/SaveUserProfile')
  await accept.click()
  await expect(accept).toBeHidden()
  await expect(page.getByRole('navigation')).toBeVisible()
  await saved

  await page.reload()
  await expect(page.getByRole('navigation')).toBeVisible()
  await setFlags(page, notice(`${run} b`))
  await page.reload()
  await expect(accept).toBeVisible()
  // It would run with the rights of this page.
  await setFlags(page, notice(`${run} c`, 'javascript:alert(1)'))
  await page.reload()
  await expect(page.getByRole('navigation')).toBeVisible()
})

test('without a connection everything waits, and goes on by itself', async ({ page, context }) => {
  await page.route('**/ValidateLoginToken', (route) => route.abort(), { times: 2 })
  await openSignedIn(page)
  const unreachable = page.getByRole('heading', { name: 'We can’t reach the booking server' })
  await expect(unreachable).toBeVisible()
  await page.getByRole('button', retry).click()
  await expect(unreachable).toBeVisible()
  await page.getByRole('button', retry).click()
  await expect(page.getByRole('main')).toBeVisible()

  await context.setOffline(true)
  await expect(page.getByRole('heading', { name: 'You are offline' })).toBeVisible()
  // Keys reach nothing that is covered.
  await expect(page.locator('[inert]').getByRole('main')).toHaveCount(1)
  await context.setOffline(false)
  await expect(page.getByRole('main')).toBeVisible()
})

test('people get in also where the browser refuses to store anything', async ({ page }) => {
  await page.addInitScript(() => {
    const get = () => {
      throw new DOMException('Access is denied for this document.', 'SecurityError')
    }
    for (const name of ['localStorage', 'sessionStorage'])
      Object.defineProperty(window, name, { get, configurable: true })
  })
  await page.goto('')
  await chooseOrganisation(page)
  await signIn(page)
  await expect(page.getByText('Service design critique').first()).toBeVisible()
})

test('a link opens its page in the phone app that already runs', async ({ page }) => {
  // The bridge as the phone's shell lays it into the page.
  await page.addInitScript(() => {
    const method = (name: string, rtype = 'promise') => ({ name, rtype })
    Object.assign(window, {
      androidBridge: {},
      Capacitor: {
        getPlatform: () => 'android',
        PluginHeaders: [
          { name: 'App', methods: [method('getLaunchUrl'), method('addListener', 'callback')] },
          { name: 'SplashScreen', methods: [method('hide')] },
        ],
        nativePromise: async () => ({}),
        nativeCallback(
          _plugin: string,
          _method: string,
          { eventName }: { eventName: string },
          tell: (data: { url: string }) => void,
        ) {
          addEventListener(eventName, (event) => tell({ url: (event as CustomEvent).detail }))
          return eventName
        },
      },
    })
  })
  const open = (url: string) =>
    page.evaluate((detail) => dispatchEvent(new CustomEvent('appUrlOpen', { detail })), url)

  await openSignedIn(page)
  await expect(page.getByRole('main')).toBeVisible()
  await open('https://booking.example/apps/mobile/#/week-view')
  await expect(page).toHaveURL(/#\/week-view$/)
  await open('mailto:nobody@example.com')
  await expect(page.getByRole('main')).toBeVisible()
  await expect(page).toHaveURL(/#\/week-view$/)
})

test('an address that is opened while the application starts is the one that opens', async ({
  page,
}) => {
  const visit = (hash: string) => page.evaluate((to) => (location.hash = to), hash)
  let go = () => {}
  const held = new Promise<void>((resolve) => (go = resolve))
  await page.route('**/GetFeatureFlags', async (route) => {
    await held
    await route.continue()
  })
  await openSignedIn(page, '#/settings/theme')
  await expect(page.getByText('Preparing your account').first()).toBeVisible()
  await visit('/settings/about')
  go()
  await expect(page).toHaveURL(/#\/settings\/about$/)
  await expect(page.getByRole('main')).toBeVisible()
  // Nothing else follows.
  await page.waitForTimeout(500)
  await expect(page).toHaveURL(/#\/settings\/about$/)
})

test.describe(() => {
  test.use({ locale: 'de-AT' })
  test('a browser that is too old is told so, in place of a form that wouldn’t work', async ({
    page,
  }) => {
    const asked: string[] = []
    page.on('request', (request) => request.resourceType() === 'fetch' && asked.push(request.url()))
    await page.addInitScript(() => {
      localStorage.setItem('dbtoken', 'demo')
      Reflect.deleteProperty(AbortSignal, 'any')
    })
    await page.goto('', { waitUntil: 'commit' })
    await expect(page.locator('body')).toHaveText(/^Dieser Browser ist zu alt.*Firefox 124\.$/)
    const paints = () => performance.getEntriesByName('first-contentful-paint').length
    await expect.poll(() => page.evaluate(paints)).toBe(1)
    // Long enough for the application to have started.
    await page.waitForTimeout(1000)
    await expect(page.locator('body > *')).toHaveCount(1)
    expect(asked).toEqual([])
  })
})
