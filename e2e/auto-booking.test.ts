/*
 * Tests automatic desk booking in a browser: a whole run up to the agenda, a lost connection, a
 * change of language with a reload, and a refused save. The tests follow a plan by its headings,
 * which tell whether it is running, finished or stopped. Where a test replaces an answer or a
 * connection, it sets up the route before it opens the page, so that the first request already
 * meets it.
 */
import { expect, test, type Page } from '@playwright/test'
import { DAY } from '../demo/dates'
import { openDay, openSignedIn, ownOrganisation } from './people'

async function startBooking(page: Page) {
  await openSignedIn(page, '#/orvanta', ownOrganisation())
  await page.getByRole('button', { name: 'Start booking' }).click()
}
const heading = (page: Page, name: string) => page.getByRole('heading', { name })

test('somebody chooses their days, has weeks of desks booked, and finds one in the agenda', async ({
  page,
}) => {
  // Many steps.
  test.slow()
  await openSignedIn(page, '#/orvanta', ownOrganisation())
  await expect(page).toHaveTitle(/^Automatic desk booking \| Assistant \| /)
  await page.getByRole('button', { name: 'Choose days' }).click()
  // Left to itself, the plan takes the middle of the week.
  const friday = page.getByRole('dialog').getByRole('radiogroup', { name: 'Friday' })
  await friday.getByRole('radio', { name: 'Yes' }).check()
  await page.getByRole('dialog').getByRole('button', { name: 'Confirm' }).click()
  await page.getByRole('button', { name: 'Start booking' }).click()
  await expect(heading(page, 'Planning your desks')).toBeVisible()

  // The plan goes on without its page, and is there again for who comes back.
  await page.getByRole('button', { name: 'Minimise' }).click()
  await page.getByRole('button', { name: 'Show plan' }).click()
  await expect(heading(page, 'Your desks are planned')).toBeVisible({ timeout: 20_000 })
  await page.getByRole('button', { name: /^Days of the week/ }).click()
  await page.getByRole('button', { name: /^Friday/ }).click()
  await page.getByRole('dialog').getByRole('button', { name: /taken/ }).first().click()
  const summary = page.getByRole('dialog', { name: /Friday.*20/ })
  await expect(summary.getByText('Booked automatically')).toBeVisible()
  // Date and desk are read while the summary is open, because the agenda is checked against them
  // after it has closed.
  const date = new Date(await summary.getByRole('heading').innerText())
  const [place = ''] = /\d\.\d{3}/.exec(await summary.innerText()) ?? []
  await page.keyboard.press('Escape')
  // Waits for the first Escape to take effect, so that the second one reaches what lies beneath
  // the summary.
  await expect(summary).toBeHidden()
  await page.keyboard.press('Escape')

  await page.getByRole('button', { name: /^Accept/ }).click()
  await page.getByRole('radio', { name: 'Quarterly' }).click()
  await page.getByRole('button', { name: 'Back to agenda' }).click()
  await expect(page).toHaveURL(/#\/$/)
  // Rounds up because part of today is already over: from Monday 15:00 to Friday 0:00 are 3.4
  // days, but the agenda has to go 4 days on.
  await openDay(page, Math.ceil((date.getTime() - Date.now()) / DAY))
  await expect(page.getByText(`Desk ${place}`).first()).toBeVisible()
})

test('a lost line is told, and the next try goes through', async ({ page, isMobile }) => {
  test.skip(isMobile, 'The same at any width')
  let isBroken = true
  await page.routeWebSocket(/\/rules\//, (socket) => {
    const server = socket.connectToServer()
    let news = 0
    // A handler here stops Playwright from forwarding the server's messages, so each one is passed
    // on by hand. The fourth message about "/environment" still arrives, and then the line closes.
    // Messages from the page to the server pass by themselves.
    server.onMessage((message) => {
      socket.send(message)
      if (isBroken && String(message).includes('/environment') && ++news === 4) void socket.close()
    })
  })
  await startBooking(page)
  await expect(heading(page, 'The planning has stopped')).toBeVisible()
  await expect(page.getByText('The desks below were planned before that.')).toBeVisible()
  await expect(page.getByText('No data yet')).toHaveCount(0)
  // Lets the next connection live; otherwise the second try would be cut off in the same way.
  isBroken = false
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect(heading(page, 'Your desks are planned')).toBeVisible({ timeout: 20_000 })
})

test('a plan outlasts another language and a reload, and is booked only once', async ({
  page,
  isMobile,
}) => {
  test.skip(!isMobile, 'It is the same on wide pages')
  await startBooking(page)
  await expect(heading(page, 'Planning your desks')).toBeVisible()
  // Changing only the hash doesn't load the page anew, so the running plan isn't interrupted by a
  // reload here.
  await page.evaluate(() => (location.hash = '/settings/profile'))
  await page.getByRole('combobox', { name: 'Language' }).selectOption('Deutsch')
  await page.getByRole('button', { name: 'Save', exact: true }).click()
  await expect(page).toHaveURL(/#\/$/)
  await page.evaluate(() => (location.hash = '/orvanta'))
  await expect(heading(page, 'Deine Plätze sind geplant')).toBeVisible({ timeout: 20_000 })

  let runs = 0
  // Listens only from here on, when the plan is finished, so that it counts just the sockets
  // opened after the reload.
  page.on('websocket', () => runs++)
  await page.reload()
  await expect(heading(page, 'Deine Plätze sind geplant')).toBeVisible()
  await expect(page.getByRole('button', { name: /^Wochentage/ })).toBeVisible()
  // This check doesn't wait, so it comes after the plan is back on the page. No socket means that
  // the plan was restored and not run again.
  expect(runs).toBe(0)
})

test('office days that the server refuses are gone after a reload', async ({ page, isMobile }) => {
  test.skip(isMobile, 'The same at any width')
  await page.route('**/saveuserworkperiods', (save) => save.fulfill({ status: 400, json: {} }))
  await openSignedIn(page, '#/orvanta', ownOrganisation())
  const count = page.getByRole('combobox', { name: 'My days in the office' })
  await count.selectOption('2 days a week')
  await expect(page.getByText('Your office days weren’t saved')).toBeVisible()
  await page.reload()
  // The refused choice of 2 days must not survive in the browser either.
  await expect(count.getByRole('option', { selected: true })).toHaveText('3 days a week')
  await page.getByRole('button', { name: 'Start booking' }).click()
  await expect(heading(page, 'Planning your desks')).toBeVisible()
})
