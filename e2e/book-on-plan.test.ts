/*
 * Tests booking on the floor plan, where a list of cards, the plan and a sign-post for the chosen
 * place have to agree. The tests go to the booking page by its hash after moving on from today,
 * then pick places in the list or on the plan and compare the other parts. Saving and a
 * colleague's whereabouts are answered by routes, so those results don't depend on the server. All
 * but the last test need a wide page that shows list and plan together.
 */
import { expect, test } from '@playwright/test'
import { foundPlaces, openDay, openSignedIn, person } from './people'

test('a place is looked at on the plan, and booked with one press', async ({ page, isMobile }) => {
  test.skip(isMobile, 'A phone shows either the list or the plan.')
  const saves: { locations: number[] }[] = []
  // Records what would be saved and refuses it, so the test books nothing and can also check that
  // the refusal is shown.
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
  // Two cards in turn show that the sign-post moves on with the choice and doesn't just keep the
  // first name.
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
  // One press must send one request for one place. The dialog above proves that the answer has
  // arrived, so the count can be read without waiting.
  expect(saves).toHaveLength(1)
  expect(saves[0]?.locations).toHaveLength(1)
  await page.getByRole('button', { name: 'Cancel' }).click()

  await page.getByRole('option', { name: /^Floor 4/ }).click()
  await expect(page.getByRole('button', { name: 'Desks in Floor 4' })).toBeVisible()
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
  // Puts the colleague in the room "Beacon", whose id is looked up first because the test knows
  // only its name.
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
  // The spot is given in fractions of the image, so it holds at any size: on a plan of 1000 by 600
  // it is 420 to the right and 564 down.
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
  // The plan shows Floor 4 by now, but the search still covers the whole building.
  await expect(page.getByRole('button', { name: 'Desks in Harbour House' })).toBeVisible()
})

test('the list follows a pick on the plan', async ({ page, isMobile }) => {
  test.skip(isMobile, 'A phone shows either the list or the plan.')
  // A low window makes the list scroll, which the test needs to get the first card out of sight.
  await page.setViewportSize({ width: 1440, height: 700 })
  // The test measures where things lie, so the plan must not glide.
  await page.emulateMedia({ reducedMotion: 'reduce' })
  await openSignedIn(page)
  await page.getByRole('button', { name: 'Next day' }).click()
  await page.evaluate(() => (location.hash = '#/book'))
  const cards = page.getByRole('list').getByRole('article')
  const post = page.getByRole('article').filter({ hasText: 'Select options' })
  const plan = page.locator('.floor-plan-ground img')
  const nowhere = { x: 0, y: 0, width: 0, height: 0 }
  /** Where on the plan the place of a card lies: the sign-post points at it. */
  async function look(index: number) {
    const heading = cards.nth(index).getByRole('heading')
    await heading.getByRole('button').click()
    await expect(post.getByRole('heading')).toHaveText(await heading.innerText())
    // Waits until the plan stands still.
    await post.hover()
    const { x, y, width, height } = (await post.boundingBox()) ?? nowhere
    const origin = (await plan.boundingBox()) ?? nowhere
    // The spot is 20 pixels below the middle of the sign-post's lower edge, measured from the
    // plan's corner. With a post at 500, 200 of 240 by 100 and a plan at 300, 150, that is 320,
    // 170.
    return { x: x + width / 2 - origin.x, y: y + height + 20 - origin.y }
  }
  await expect(plan).toBeVisible()
  await expect(cards.nth(1).getByRole('heading')).toHaveText(/./)
  const spot = await look(0)
  // Choosing another card makes sure that the first one isn't still current when the plan is
  // clicked.
  await look(1)
  await post.getByRole('button', { name: 'Close' }).click()
  await cards.last().scrollIntoViewIfNeeded()
  // Without this, the card might have been in view all along, and the last check would prove
  // nothing.
  await expect(cards.first()).not.toBeInViewport()

  // The plan is measured again, because choosing the second card may have moved it. The stored
  // spot counts from its corner and holds as long as its scale stays the same.
  const origin = (await plan.boundingBox()) ?? nowhere
  await page.mouse.click(origin.x + spot.x, origin.y + spot.y)
  await expect(cards.first()).toHaveAttribute('aria-current', 'true')
  await expect(cards.first()).toBeInViewport({ ratio: 0.9 })
})

test('with double text, the card over the plan leaves most of it in sight', async ({
  page,
  isMobile,
}) => {
  await openSignedIn(page)
  await openDay(page, 1)
  await page.evaluate(() => {
    document.documentElement.style.fontSize = '200%'
    location.hash = '#/book'
  })
  // A phone has to switch to the map, while a wide page needs a chosen place before there is a
  // sign-post.
  if (isMobile) await page.getByRole('button', { name: 'Map', exact: true }).click()
  else await foundPlaces(page).getByRole('heading').getByRole('button').first().click()
  const plan = page.getByRole('region', { name: /^Floor plan of/ })
  const post = page.locator('.sign-post')
  await expect(plan).toBeVisible()
  await expect(post).toBeAttached()
  const area = (element: Element) => element.clientWidth * element.clientHeight
  // The card may cover less than a quarter of the plan: over 400 by 600 pixels, less than 60,000
  // of 240,000.
  expect(await post.evaluate(area)).toBeLessThan((await plan.evaluate(area)) / 4)
})
