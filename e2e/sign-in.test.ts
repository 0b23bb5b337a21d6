import { expect, test, type Page } from '@playwright/test'
import { chooseOrganisation, signIn } from './people'

async function openPage(page: Page, address: string) {
  await page.evaluate((hash) => (location.hash = hash), address)
}

/** Signed in and past the start-up. */
async function expectPage(page: Page, address: string | RegExp) {
  await expect(page).toHaveURL(typeof address === 'string' ? new RegExp(`#${address}$`) : address)
  await expect(page.getByRole('main')).toBeVisible()
}

test('a link, a wrong organisation, a wrong password, the right one, a reload, a session that ends, a sign-out', async ({
  page,
  context,
}) => {
  await page.goto('#/settings/theme')
  await chooseOrganisation(page, 'nowhere')
  await expect(page.getByText('We can’t find this organisation').last()).toBeVisible()
  await chooseOrganisation(page)
  await signIn(page, 'wrong')
  await page.getByRole('dialog').getByRole('button', { name: 'OK' }).click()
  await signIn(page)
  await expectPage(page, '/settings/theme')

  const validated = page.waitForResponse(/ValidateLoginToken/)
  await page.reload()
  expect((await validated).ok()).toBe(true)
  await expectPage(page, '/settings/theme')

  // The server ends the session: back to the sign-in, and then to the page.
  await context.clearCookies()
  await page.reload()
  await signIn(page)
  await expectPage(page, '/settings/theme')

  await openPage(page, '/logout')
  await expect(page.getByRole('button', { name: 'Continue' })).toBeVisible()
  await page.reload()
  await expect(page.getByRole('heading', { name: 'Sign in' })).toBeVisible()
  await expectPage(page, /#\/auth/)
})

test('single sign-on, in and out', async ({ page }) => {
  await page.goto('')
  await chooseOrganisation(page, 'sso')
  await expect(page.getByRole('heading', { name: 'Who are you?' })).toBeVisible()
  await page.getByRole('button').first().click()
  await expectPage(page, '/')
  // Neither the address nor the way back holds the code any more.
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('/code/')

  await openPage(page, '/logout')
  await expect(page.getByRole('dialog')).toContainText('still signed in')
  await page.getByRole('button', { name: 'Back to sign-in' }).click()
  await expect(page.getByRole('button', { name: 'Continue' })).toBeVisible()
})

for (const organisation of ['demo', 'sso'])
  test(`a login that is refused straight after signing in to ${organisation} is told`, async ({
    page,
  }) => {
    const unhandled: unknown[] = []
    page.on('pageerror', (error) => unhandled.push(error))
    // As nginx does by default.
    await page.route(/\/(webapi|Services)\//, (route) => {
      const { auth_token: _, ...headers } = route.request().headers()
      return route.continue({ headers })
    })
    const enter = async () => {
      await chooseOrganisation(page, organisation)
      if (organisation === 'demo') await signIn(page)
      else await page.locator('button[name=person]').first().click()
    }
    await page.goto('')
    await enter()
    const alert = page.getByRole('dialog')
    await expect(alert).toContainText('the server refused the login')
    await alert.getByRole('button', { name: 'OK' }).click()
    expect(unhandled).toEqual([])

    await page.unrouteAll()
    await enter()
    await expectPage(page, '/')
  })

test('a link to an organisation with single sign-on asks before it signs in, the first time', async ({
  page,
}) => {
  await page.goto('#/auth/login/sso')
  await page.getByRole('button', { name: '@' }).first().click()
  await page.getByRole('dialog').getByRole('button', { name: 'Continue' }).click()
  await expectPage(page, '/')
  await openPage(page, '/logout')
  await page.getByRole('button', { name: 'Back to sign-in' }).click()
  await expect(page.getByRole('button', { name: 'Continue' })).toBeVisible()

  await page.goto('about:blank')
  await page.goto('#/auth/login/sso')
  await page.getByRole('button', { name: '@' }).first().click()
  await expectPage(page, '/')
})

test('links that a stranger has sent change nothing by themselves', async ({ page, context }) => {
  const strangers: string[] = []
  await context.route(/evil\.example/, (route) => {
    strangers.push(route.request().url())
    return route.abort()
  })
  await page.goto('#/auth/login/evil.example')
  const entry = page.getByLabel('Organisation or email')
  await expect(entry).toHaveValue('evil.example')
  expect(await page.evaluate(() => localStorage.length)).toBe(0)
  await chooseOrganisation(page)
  await signIn(page)
  await expectPage(page, '/')

  // A sign-on that the stranger has begun, so that people would work in the stranger's account.
  const { origin } = new URL(page.url())
  const begun = await page.request.post('/Services/OAuthWS.svc/MsSsoLoginUrl', {
    data: {
      token: 'sso',
      returnpath: `${origin}/apps/mobile/#/code/true/{oauthtoken}/{oauthurl}/{oauthcode}/{oauthid}/`,
    },
  })
  const identity = await page.request.post(await begun.json(), {
    form: { person: 2 },
    maxRedirects: 0,
  })
  const returned = await page.request.get(identity.headers().location ?? '', { maxRedirects: 0 })
  const link = returned.headers().location ?? ''
  expect(link).toContain('#/code/true/sso/')

  const other = await context.newPage()
  const question = other.getByRole('dialog', { name: 'Sign in to “sso”' })
  await other.goto(link)
  await question.getByRole('button', { name: 'Cancel' }).click()
  await expectPage(other, '/')
  await expect(question).toBeHidden()

  // The same in the page that is open already, and this time it is wanted.
  await page.evaluate((address) => (location.hash = new URL(address).hash), link)
  await page.getByRole('dialog').getByRole('button', { name: 'Continue' }).click()
  await expectPage(page, '/')
  await openPage(page, '/logout')
  await expect(page.getByRole('dialog')).toContainText('still signed in')
  expect(strangers).toEqual([])
})

test('a server out of reach can be tried again', async ({ page }) => {
  await page.goto('')
  await chooseOrganisation(page)
  await signIn(page)
  await expectPage(page, '/')

  await page.route('**/ValidateLoginToken', (route) => route.abort())
  await page.reload()
  const retry = page.getByRole('button', { name: 'Try again' })
  await expect(retry).toBeVisible()
  await page.unroute('**/ValidateLoginToken')
  await retry.click()
  await expect(retry).toBeHidden()
  await expectPage(page, '/')
})

test('a password that is slow to be confirmed leaves nothing to press that would lose it', async ({
  page,
}) => {
  let confirm = () => {}
  const isConfirmed = new Promise<void>((resolve) => (confirm = resolve))
  await page.route('**/ValidateLoginToken', async (route) => {
    await isConfirmed
    await route.continue()
  })
  await page.goto('')
  await chooseOrganisation(page)
  const asked = page.waitForRequest('**/ValidateLoginToken')
  await signIn(page)
  await asked
  const progress = page.getByRole('dialog', { name: 'Loading' })
  await expect(progress).toBeVisible()
  await expect(progress.getByRole('button')).toHaveCount(0)
  confirm()
  await expectPage(page, '/')
})

test('the sign-in speaks the language that one chooses', async ({ page }) => {
  await page.goto('')
  await page.getByRole('button', { name: 'Language' }).click()
  await page.getByRole('button', { name: 'Deutsch' }).click()
  await expect(page.getByRole('heading', { name: 'Anmelden' })).toBeVisible()
  await expect(page.getByRole('button', { name: 'Sprache' })).toContainText('Deutsch')
})

test('Teams signs people in by itself', async ({ page }) => {
  // A stand-in for the client library, which only Teams can serve with an identity.
  await page.route('https://res.cdn.office.net/**', (route) => route.abort())
  await page.addInitScript(() => {
    const claims = btoa(JSON.stringify({ verified_primary_email: ['employee@demo.example'] }))
    let isInitialized = false
    Object.assign(window, {
      microsoftTeams: {
        app: {
          initialize: async () => void (isInitialized = true),
          isInitialized: () => isInitialized,
          notifyAppLoaded() {},
          notifySuccess() {},
          getContext: async () => ({ app: { locale: 'en' } }),
        },
        authentication: { getAuthToken: async () => `header.${claims}.demo` },
      },
    })
  })
  const exchanged = page.waitForResponse(/JwtTokenExchange/)
  await page.goto('teams.html')
  expect((await exchanged).ok()).toBe(true)
  await expectPage(page, '/')
})

test('the words of the sign-in page are asked for until they come', async ({ page }) => {
  let isBroken = true
  await page.route('**/login.json', (route) => (isBroken ? route.abort() : route.continue()))
  await page.goto('')
  await expect(page.getByText('Missing translation').first()).toBeVisible()
  isBroken = false
  await expect(page.getByRole('button', { name: 'Continue' })).toBeVisible()
  await expect(page.getByText('Missing translation')).toHaveCount(0)
})
