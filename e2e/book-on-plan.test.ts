import { expect, test } from '@playwright/test'
import { openSignedIn, person } from './people'

test('a place is looked at on the plan, and booked with one press', async ({ page, isMobile }) => {
  test.skip(isMobile, 'A phone shows either the list or the plan.')
  const saves: { locations: number[] }[] = []
  await page.route('**/ReservationsWS.svc/Save6', (save) => {
    saves.push(save.request().postDataJSON())
    return save.fulfill({ status: 409, json: { message: 'Somebody was quicker.' } })
  })
  await openSignedIn(page)
  // Today, the hours for booking may be over.
  await page.getByRole('button', { name: 'Next day' }).click()
  await page.evaluate(() => (location.hash = '#/book'))
  await expect(page.getByRole('region', { name: /^Floor plan of/ })).toBeVisible()

  const cards = page.getByRole('list').getByRole('article')
  const post = page.getByRole('article').filter({ hasText: 'Select options' })
  for (const index of [0, 1]) {
    const heading = cards.nth(index).getByRole('heading')
    // A place may come before its name.
    await expect(heading).toHaveText(/./)
    const name = await heading.innerText()
    await heading.getByRole('button').click()
    await expect(post.getByRole('heading')).toHaveText(name)
  }
  await post.getByRole('button', { name: /^Quick book/ }).click()
  await expect(page.getByRole('dialog')).toContainText('Somebody was quicker.')
  expect(saves).toHaveLength(1)
  expect(saves[0]?.locations).toHaveLength(1)
  await page.getByRole('button', { name: 'Cancel' }).click()

  await page.getByRole('option', { name: /^Floor 4/ }).click()
  await expect(page.getByRole('button', { name: 'Book a desk in Floor 4' })).toBeVisible()
  await expect(page.getByRole('region', { name: 'Floor plan of Floor 4' })).toBeVisible()
})

test('nobody books a zone, and a look at a colleague leaves the search as it is', async ({
  page,
  isMobile,
  baseURL,
}) => {
  test.skip(isMobile, 'A phone shows either the list or the plan.')
  const client = await person('employee', baseURL)
  const { body } = await client.get('webapi/reporting/getdata/locationfieldsettingandrestype')
  const room = body.records('view').find((place) => place.text('n') === 'Beacon')
  const stay = [{ LocationID: room?.number('id'), FloorplanID: 1 }]
  await page.route('**/ReservationSummaryByLocationAndHostOrAttendee', (read) =>
    read.fulfill({ json: JSON.stringify(stay) }),
  )
  await openSignedIn(page)
  await page.getByRole('button', { name: 'Next day' }).click()
  await page.evaluate(() => (location.hash = '#/book'))
  await expect(page.getByRole('region', { name: 'Floor plan of Floor 2' })).toBeVisible()

  const cards = page.getByRole('list').getByRole('article')
  await cards.first().getByRole('heading').getByRole('button').click()
  const post = page.getByRole('article').filter({ hasText: 'Select options' })
  await expect(post).toBeVisible()
  // Below the desks of a zone.
  const plan = await page.locator('.floor-plan-ground img').boundingBox()
  const { x, y, width, height } = plan ?? { x: 0, y: 0, width: 0, height: 0 }
  await page.mouse.click(x + 0.42 * width, y + 0.94 * height)
  await expect(post).toBeHidden()

  await page.getByRole('button', { name: 'Find a colleague' }).click()
  await page.getByRole('dialog').getByRole('textbox').fill('Tomasz')
  await page.getByRole('button', { name: /^Show where Tomasz/ }).click()
  await expect(page.getByRole('region', { name: 'Floor plan of Floor 4' })).toBeVisible()
  await expect(post.getByRole('heading')).toHaveText('Beacon')
  // The search for desks hasn't found it.
  await expect(cards.first().getByRole('heading')).toHaveText('Beacon')
  await expect(cards.first()).toHaveAttribute('aria-current', 'true')
  await expect(page.getByRole('button', { name: 'Book a desk in Harbour House' })).toBeVisible()
})

test('the list follows a pick on the plan', async ({ page, isMobile }) => {
  test.skip(isMobile, 'A phone shows either the list or the plan.')
  await page.setViewportSize({ width: 1440, height: 700 })
  await openSignedIn(page)
  await page.getByRole('button', { name: 'Next day' }).click()
  await page.evaluate(() => (location.hash = '#/book'))
  const cards = page.getByRole('list').getByRole('article')
  const post = page.getByRole('article').filter({ hasText: 'Select options' })
  await cards.first().getByRole('heading').getByRole('button').click()
  // Waits until it stands still: it points at its place.
  await post.hover()
  const { x, y, width, height } = (await post.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 }
  await cards.last().getByRole('heading').getByRole('button').click()
  await expect(cards.first()).not.toBeInViewport()

  await page.mouse.click(x + width / 2, y + height + 20)
  await expect(cards.first()).toHaveAttribute('aria-current', 'true')
  await expect(cards.first()).toBeInViewport({ ratio: 0.9 })
})
