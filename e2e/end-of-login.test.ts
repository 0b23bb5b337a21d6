import { expect, test, type Page } from '@playwright/test'
import {
  bookDesk,
  chooseOrganisation,
  openSignedIn,
  ownOrganisation,
  person,
  sessionEnded,
  signIn,
} from './people'

async function signOut(page: Page) {
  await page.evaluate(() => (location.hash = '/logout'))
  await expect(page.getByRole('button', { name: 'Continue' })).toBeVisible()
}

test('answers that were asked for before a sign-out don’t reach the next person', async ({
  page,
}) => {
  const organisation = ownOrganisation()
  await openSignedIn(page, '', organisation)
  await expect(page.getByRole('main')).toBeVisible()
  const signedInAgain = signal()
  const asked = signal()
  const answered = signal()
  await page.route(
    '**/Pull',
    async (pull) => {
      asked.resolve()
      await signedInAgain.promise
      await pull.fulfill(sessionEnded)
      answered.resolve()
    },
    { times: 1 },
  )
  await asked.promise
  await signOut(page)
  await chooseOrganisation(page, organisation)
  await signIn(page, 'demo', 'scheduler')
  await page.waitForResponse('**/Pull')

  signedInAgain.resolve()
  await answered.promise
  // Only somebody who is still signed in pulls once more.
  await page.waitForResponse('**/Pull')
  await expect(page).not.toHaveURL(/auth/)
})

test('a sign-out in another tab is noticed when this one comes to the front', async ({
  page,
  context,
}) => {
  await openSignedIn(page, '#/settings/about', ownOrganisation())
  await expect(page.getByRole('heading', { name: 'About' })).toBeVisible()
  const other = await context.newPage()
  await other.goto('')
  await expect(other.getByRole('button', { name: /Show calendar/ })).toBeVisible()
  await signOut(other)
  // The check is this read, which `openSignedIn` answers in place of the server.
  await page.unroute('**/GetUserProfile')
  // To the browser of the tests all tabs are in front.
  await page.evaluate(() => dispatchEvent(new Event('focus')))
  await expect(page).toHaveURL(/auth/)
})

for (const [what, path, told, act] of [
  ['check-in', 'CheckIn2', 'You are not checked in', checkIn],
  ['work status', 'updateuserstatus', 'Your status couldn’t be changed', changeStatus],
] as const) {
  test(`a ${what} that the end of the login has stopped is told after the sign-in`, async ({
    page,
    baseURL,
  }) => {
    const organisation = ownOrganisation()
    await bookDesk(await person('employee', baseURL, organisation), 'Focus time')
    await openSignedIn(page, '', organisation)
    await page.route(`**/${path}`, (change) => change.fulfill(sessionEnded))
    await act(page)
    await expect(page.getByText('Your session has ended.', { exact: true })).toBeVisible()
    await chooseOrganisation(page, organisation)
    await signIn(page)
    await expect(page.getByText(told).first()).toBeVisible()
  })
}

async function checkIn(page: Page) {
  const entry = page.getByRole('article').filter({ hasText: 'Focus time' })
  await entry.getByRole('button', { name: 'Check in' }).click()
}

async function changeStatus(page: Page) {
  await page
    .getByRole('combobox', { name: /status/i })
    .first()
    .click()
  await page.getByRole('option', { name: 'In the office', exact: true }).click()
}

function signal() {
  let resolve = () => {}
  const promise = new Promise<void>((done) => (resolve = done))
  return { promise, resolve }
}
