import { expect, test, type Locator, type Page } from '@playwright/test'
import { DAY, HOUR, startOfDay, toWire } from '../demo/dates'
import { LONDON, toClock } from '../demo/zones'
import { openSignedIn, ownOrganisation, person } from './people'

test.skip(({ isMobile }) => isMobile, 'The same at any width')
test.describe.configure({ timeout: 60_000 })
// All rooms and all hours are in view.
test.use({ viewport: { width: 3800, height: 2000 }, timezoneId: 'Europe/London' })

const today = startOfDay(toClock(Date.now(), LONDON))
/** Nothing else is booked then. */
const sunday = today + (14 - new Date(today).getUTCDay()) * DAY
const at = (hour: number, day = sunday) => toWire(day + hour * HOUR)

/** The scheduler with the rooms, and a client that books for the same person. */
async function setUp(page: Page, baseURL?: string) {
  const organisation = ownOrganisation()
  const client = await person('employee', baseURL, organisation)
  const { body } = await client.get('webapi/reporting/getdata/locationfieldsettingandrestype')
  const idOf = (name: string) =>
    body
      .records('view')
      .find((row) => row.text('n').startsWith(name))
      ?.number('id')

  async function book(subject: string, places: string[], hour: number, more: object = {}) {
    const { status, body } = await client.post('Services/ReservationsWS.svc/Save6', {
      subject,
      locations: places.map(idOf),
      hosts: [client.id],
      startDate: at(hour),
      endDate: at(hour + 1),
      ...more,
    })
    expect(status, body.text('message')).toBe(200)
  }

  async function open(day = sunday) {
    await openSignedIn(page, '#/scheduler', organisation)
    const days = (day - today) / DAY
    await page
      .getByRole('button', { name: 'Next week' })
      .click({ clickCount: Math.floor(days / 7) })
    for (let rest = days % 7; rest > 0; rest--)
      await page.getByRole('button', { name: 'Next day' }).click()
    await expect(page.locator('.lane.is-loading')).toHaveCount(0)
  }
  return { idOf, book, open }
}

const card = (page: Page, subject: string) =>
  page.locator('.lane .lane-event').filter({ hasText: subject })
const head = (page: Page, place: string) =>
  page.locator('.place-head').filter({ has: page.locator('.name', { hasText: place }) })

async function boxOf(element: Locator) {
  const box = await element.boundingBox()
  if (!box) throw new Error(`${element} is out of sight`)
  return box
}

async function pointOf(page: Page, place: string, hour: number) {
  const { x } = await boxOf(head(page, place))
  const { y } = await boxOf(page.locator('.lane-body'))
  return [x + 60, y + hour * 72 + 9] as const
}

async function drag(page: Page, from: [string, number], to: [string, number]) {
  await page.mouse.move(...(await pointOf(page, from[0], from[1] + 0.25)))
  await page.mouse.down()
  await page.mouse.move(...(await pointOf(page, to[0], to[1] + 0.25)), { steps: 5 })
}

async function fromMenu(page: Page, place: string, hour: number, entry: string) {
  await page.mouse.click(...(await pointOf(page, place, hour)), { button: 'right' })
  await page.getByRole('dialog').getByRole('button', { name: entry, exact: true }).click()
}

/** The body of the save that the step leads to, once it is answered. */
async function savedBy(page: Page, step: () => Promise<unknown>) {
  const [answer] = await Promise.all([page.waitForResponse('**/Save6'), step()])
  expect(answer.ok()).toBe(true)
  await expect(page.getByText('Saving')).toBeHidden()
  return answer.request().postDataJSON()
}

const saveForm = (page: Page) => page.getByRole('button', { name: 'Save' }).click()

test('the last Copy or Cut is what gets pasted', async ({ page, baseURL }) => {
  const { book, open } = await setUp(page, baseURL)
  await book('Alpha', ['Compass'], 9)
  await book('Bravo', ['Compass'], 12)
  await open()
  async function copyFromSummary() {
    await card(page, 'Alpha').click()
    await page
      .getByRole('complementary')
      .getByRole('button', { name: /options/i })
      .click()
    await page.getByRole('button', { name: 'Copy' }).click()
    await expect(page.getByText(/^Copied\./).first()).toBeVisible()
  }
  await copyFromSummary()
  await fromMenu(page, 'Compass', 12.25, 'Cut')
  await expect(page.getByText(/^Cut\./).first()).toBeVisible()
  await copyFromSummary()
  await fromMenu(page, 'Gatehouse', 15, 'Paste')
  const form = page.getByRole('complementary', { name: 'New reservation' })
  await expect(form.getByLabel('Subject')).toHaveValue('Alpha')
  await expect(card(page, 'Bravo')).toContainText('12:00')
})

for (const target of ['Gatehouse', 'Compass']) {
  test(`what is cut, dragged away and pasted in ${target} ends there`, async ({
    page,
    baseURL,
  }) => {
    const { idOf, book, open } = await setUp(page, baseURL)
    await book('Alpha', ['Compass'], 9)
    await open()
    await fromMenu(page, 'Compass', 9.25, 'Cut')
    await drag(page, ['Compass', 9], ['Lighthouse', 9])
    await savedBy(page, () => page.mouse.up())
    expect(await savedBy(page, () => fromMenu(page, target, 15, 'Paste'))).toMatchObject({
      locations: [idOf(target)],
      startDate: at(15),
      endDate: at(16),
    })
  })
}

test('a card can’t be dropped on another place of its own', async ({ page, baseURL }) => {
  const { book, open } = await setUp(page, baseURL)
  await book('Alpha', ['Lighthouse', 'Beacon'], 9)
  await open()
  await drag(page, ['Lighthouse', 9], ['Beacon', 9])
  await expect(page.locator('.lane-draft')).toContainText('Already booked')
  await page.mouse.up()
  await expect(page.locator('.lane-draft')).toBeHidden()
  await expect(card(page, 'Alpha')).toHaveCount(2)
})

test('a card takes the length that a rule has given it, before the day is read again', async ({
  page,
  baseURL,
}) => {
  const { book, open } = await setUp(page, baseURL)
  await book('Interview', ['Compass'], 9, { endDate: at(9.5) })
  await open()
  await expect(card(page, 'Interview')).toBeVisible()
  await page.route('**/loadreservationoccurrences', () => {})
  await drag(page, ['Compass', 8.9], ['Compass', 10.9])
  expect(await savedBy(page, () => page.mouse.up())).toMatchObject({ endDate: at(11.75) })
  await expect(card(page, 'Interview')).toContainText('11:00 - 11:45')
})

const weekly = { recurrencetype: 2, repeatonsunday: true, range: 1, endafter: 3 }

test('beside the form of a series, later dates change its time and places, not its first day', async ({
  page,
  baseURL,
}) => {
  const { idOf, book, open } = await setUp(page, baseURL)
  await book('Alpha', ['Compass'], 9, weekly)
  await open(sunday + 7 * DAY)
  await card(page, 'Alpha').click()
  await page.getByRole('button', { name: 'Series', exact: true }).click()
  await expect(page.getByLabel('Subject')).toHaveValue('Alpha')
  await drag(page, ['Compass', 9], ['Beacon', 11])
  await page.mouse.up()
  await expect(card(page, 'Alpha')).toContainText('11:00')

  // Not the date from which the form was opened.
  await page.getByRole('button', { name: 'Next week' }).click()
  await expect(card(page, 'Alpha')).toContainText('11:00')
  await drag(page, ['Beacon', 11], ['Beacon', 13])
  await page.mouse.up()
  await head(page, 'Gatehouse').click()
  await expect(head(page, 'Gatehouse')).toHaveAttribute('aria-pressed', 'true')
  await expect(card(page, 'Alpha')).toHaveCount(2)

  expect(await savedBy(page, () => saveForm(page))).toMatchObject({
    ...weekly,
    locations: [idOf('Beacon'), idOf('Gatehouse')],
    startDate: at(13),
    endDate: at(14),
  })
})

test('one date is saved as one, also where the server gives it the type of its series', async ({
  page,
  baseURL,
}) => {
  const { book, open } = await setUp(page, baseURL)
  await book('Alpha', ['Compass'], 9, weekly)
  await page.route('**/loadreservationoccurrence', async (read) => {
    const json = await (await read.fetch()).json()
    json.reservationrecurrence.recurrencetype = weekly.recurrencetype
    await read.fulfill({ json })
  })
  await open(sunday + 7 * DAY)
  await card(page, 'Alpha').click()
  await page.getByRole('button', { name: 'Edit' }).click()
  await page.getByLabel('Subject').fill('Alpha, with guests')
  expect(await savedBy(page, () => saveForm(page))).toMatchObject({
    recurrencetype: 5,
    occurrenceDate: at(9, sunday + 7 * DAY),
  })
})

test.describe('on a device that skips another hour than the grid', () => {
  test.use({ timezoneId: 'Europe/Berlin' })
  const lastSundayOfMarch = (year: number) =>
    Date.UTC(year, 2, 31 - new Date(Date.UTC(year, 2, 31)).getUTCDay())
  const year = new Date(today).getUTCFullYear()
  const night = lastSundayOfMarch(lastSundayOfMarch(year) > today ? year : year + 1)
  test.skip(night - today > 360 * DAY, 'Too far ahead to be booked')

  test('times are saved as the grid shows them, and its skipped hour is refused', async ({
    page,
    baseURL,
  }) => {
    const { book, open } = await setUp(page, baseURL)
    await book('Alpha', ['Compass'], 9, { startDate: at(9, night), endDate: at(11, night) })
    await open(night)
    const times = { startDate: at(0.5, night), endDate: at(2.5, night) }
    await drag(page, ['Compass', 9], ['Compass', 0.5])
    expect(await savedBy(page, () => page.mouse.up())).toMatchObject(times)

    await card(page, 'Alpha').click()
    await page.getByRole('button', { name: 'Edit' }).click()
    await page.getByLabel('Subject').fill('Alpha, with guests')
    expect(await savedBy(page, () => saveForm(page))).toMatchObject(times)

    await drag(page, ['Beacon', 1], ['Beacon', 1.5])
    await expect(page.locator('.lane-draft')).toContainText('Clocks go forward')
  })
})

test('a day that can’t be read again says so until it can', async ({ page, baseURL }) => {
  const { book, open } = await setUp(page, baseURL)
  await book('Alpha', ['Compass'], 9)
  await open()
  await page.route('**/loadreservationoccurrences', (read) => read.abort())
  await drag(page, ['Compass', 9], ['Compass', 11])
  await savedBy(page, () => page.mouse.up())
  const notice = page.getByRole('alert').filter({ hasText: 'couldn’t be updated' })
  await expect(notice).toBeVisible()
  await expect(card(page, 'Alpha')).toContainText('11:00')

  // Without pulls, only the button reads the day again.
  await page.route('**/Pull', () => {})
  await page.waitForRequest('**/Pull')
  await book('Bravo', ['Beacon'], 9)
  await page.unroute('**/loadreservationoccurrences')
  await notice.getByRole('button', { name: 'Try again' }).press('Enter')
  await expect(card(page, 'Bravo')).toBeVisible()
  await expect(notice).toBeHidden()
  await expect(page.getByRole('application')).toBeFocused()
})
