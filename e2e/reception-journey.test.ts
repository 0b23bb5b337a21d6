import { expect, test, type Page } from '@playwright/test'
import { HOUR, toWire } from '../demo/dates'
import {
  chooseOrganisation,
  openSignedIn,
  ownOrganisation,
  person,
  sessionEnded,
  signIn,
} from './people'

interface Point {
  x: number
  y: number
}

/** A mouse, or a finger that holds before it pulls. */
async function hand(page: Page, isMobile: boolean) {
  const devtools = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: Point[]) =>
    devtools.send('Input.dispatchTouchEvent', { type, touchPoints })
  return {
    async take({ x, y }: Point) {
      if (!isMobile) {
        await page.mouse.move(x, y)
        return page.mouse.down()
      }
      await touch('touchStart', { x, y })
      await expect(page.locator('.grid-card:is(.is-draft, .is-moving)')).toBeVisible()
    },
    async pullTo({ x, y }: Point) {
      // Short of it first: the first step only tells a pull from a press.
      for (const point of [
        { x: x - 1, y: y - 12 },
        { x, y },
      ])
        await (isMobile ? touch('touchMove', point) : page.mouse.move(point.x, point.y))
    },
    letGo: () => (isMobile ? touch('touchEnd') : page.mouse.up()),
  }
}

/** Within a quarter of an hour on the lane of a place. */
async function cell(page: Page, place: string, hour: string): Promise<Point> {
  const time = page.getByText(hour, { exact: true }).first()
  await time.scrollIntoViewIfNeeded()
  const [top, head] = [
    await time.boundingBox(),
    await page.getByText(place, { exact: true }).first().boundingBox(),
  ]
  if (!top || !head) throw new Error(`${place} at ${hour} is out of sight`)
  return { x: head.x + 40, y: top.y + 14 }
}

test('a receptionist books a room by pulling, moves it past a colleague, copies it to the next day and deletes it', async ({
  page,
  isMobile,
  baseURL,
}) => {
  // Many steps.
  test.slow()
  const organisation = ownOrganisation()
  await openSignedIn(page, '#/scheduler', organisation)
  // Whatever the day, nobody has the halls in the evening so much later.
  const ahead = 4
  for (let day = 0; day < ahead; day++) await page.getByRole('button', { name: 'Next day' }).click()
  const [west, east] = ['Conference Hall West', 'Conference Hall East']
  const { take, pullTo, letGo } = await hand(page, isMobile)
  const form = page.getByRole(isMobile ? 'dialog' : 'complementary', { name: 'New reservation' })
  const card = page.getByRole('button', { name: /Choir practice/ })

  // Both hours have to be in sight before the pull begins.
  await cell(page, west, '21:00')
  await take(await cell(page, west, '18:00'))
  await pullTo(await cell(page, west, '19:00'))
  await letGo()
  await form.getByLabel('Subject').fill('Choir practice')
  await form.getByRole('button', { name: 'Confirm reservation' }).click()
  await expect(form).toBeHidden()
  await expect(card.first()).toContainText('18:00 - 19:15')

  // While it hangs over the other hall, a colleague takes that.
  const colleague = await person('scheduler', baseURL, organisation)
  const { body } = await colleague.get('webapi/reporting/getdata/locationfieldsettingandrestype')
  const hall = body.records('view').find((place) => place.text('n') === east)
  const start = await page.evaluate((days) => {
    const now = new Date()
    return Date.UTC(now.getFullYear(), now.getMonth(), now.getDate() + days, 18)
  }, ahead)
  await take(await cell(page, west, '18:00'))
  await pullTo(await cell(page, east, '18:00'))
  const taken = await colleague.post('Services/ReservationsWS.svc/Save6', {
    subject: 'Board',
    locations: [hall?.number('id')],
    hosts: [colleague.id],
    startDate: toWire(start),
    endDate: toWire(start + HOUR),
  })
  expect(taken.status).toBe(200)
  await letGo()
  const refusal = page.getByRole('dialog').filter({ hasText: east })
  await refusal.getByRole('button', { name: 'Cancel' }).click()
  // It is back where it was, and beside it stands what was in its way.
  await expect(card.first()).toContainText('18:00 - 19:15')
  await expect(page.getByRole('button', { name: /Board/ }).first()).toBeVisible()

  // The session ends with the next try: after the sign-in, one press does what was wanted.
  await page.route('**/Save6', (save) => save.fulfill(sessionEnded), { times: 1 })
  await take(await cell(page, west, '18:00'))
  await pullTo(await cell(page, east, '20:00'))
  await letGo()
  await chooseOrganisation(page, organisation)
  await signIn(page)
  const offer = page.getByRole('dialog', { name: /“Choir practice” hasn’t been moved/ })
  const saved = page.waitForResponse('**/Save6')
  await offer.getByRole('button', { name: 'Try again' }).click()
  await expect(card.first()).toContainText('20:00 - 21:15')
  await saved
  // Until then nothing else can be done.
  await expect(page.getByRole('dialog', { name: 'Saving' })).toBeHidden()

  const openMenu = async () => {
    if (!isMobile) return card.first().click({ button: 'right' })
    await take(await cell(page, east, '20:00'))
    await letGo()
  }
  await openMenu()
  await page.getByRole('button', { name: 'Copy' }).click()
  await page.getByRole('button', { name: 'Next day' }).click()
  await expect(card).toHaveCount(0)
  const free = await cell(page, east, '20:00')
  await (isMobile ? page.touchscreen.tap(free.x, free.y) : page.mouse.click(free.x, free.y))
  await page.getByRole('button', { name: 'Paste' }).click()
  await form.getByRole('button', { name: 'Confirm reservation' }).click()
  await expect(form).toBeHidden()
  await expect(card.first()).toContainText('20:00 - 21:15')

  await openMenu()
  await page.getByRole('button', { name: 'Delete' }).click()
  await page.getByRole('button', { name: 'Confirm', exact: true }).click()
  await expect(card).toHaveCount(0)
  await page.getByRole('button', { name: 'Previous day' }).click()
  await expect(card.first()).toContainText('20:00 - 21:15')
})
