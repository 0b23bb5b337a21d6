import { expect, test, type Page } from '@playwright/test'
import { openSignedIn, ownOrganisation } from './people'

/** Pulls over an hour of free time in the evening of a place. */
async function pullOver(page: Page, place: string, from = '21:00') {
  // Until its day is loaded, a place can't be booked, and its head is a placeholder.
  const heads = page.locator('.place-head:not(:has(.bone))')
  const head = await heads.getByText(place, { exact: true }).first().boundingBox()
  const time = page.getByText(from, { exact: true }).first()
  // Near the edge, pulling would scroll.
  await time.evaluate((text) => text.scrollIntoView({ block: 'center' }))
  const hour = await time.boundingBox()
  if (!head || !hour) throw new Error('The place or the hour is out of sight')
  await page.mouse.move(head.x + 60, hour.y + 12)
  await page.mouse.down()
  await page.mouse.move(head.x + 60, hour.y + 66, { steps: 5 })
  await page.mouse.up()
}

test.skip(({ isMobile }) => isMobile, 'The same at any width')
// Changes are told at once of today alone, and nobody can book what is over.
const hour = new Date().toLocaleString('en-GB', { timeZone: 'Europe/London', hour: '2-digit' })
test.skip(Number(hour) >= 21, 'The evening is over')

test('a room is booked between its other reservations, and colleagues see it come', async ({
  page,
  context,
}) => {
  const organisation = ownOrganisation()
  const colleague = await context.newPage()
  for (const window of [page, colleague]) {
    await window.setViewportSize({ width: 1280, height: 1600 })
    await openSignedIn(window, '#/scheduler', organisation)
    await expect(window.getByText('Gatehouse', { exact: true }).first()).toBeVisible()
  }

  await page.bringToFront()
  await pullOver(page, 'Gatehouse')
  const form = page.getByRole('complementary', { name: 'New reservation' })
  await form.getByLabel('Subject').fill('Keys for the night team')
  // The heads add further places.
  await page.getByText('Conference Hall East', { exact: true }).first().click()
  await expect(form.getByText('Gatehouse · Conference Hall East')).toBeVisible()
  await form.getByRole('button', { name: 'Confirm reservation' }).click()
  await expect(form).toBeHidden()
  await expect(page.getByText('Keys for the night team').first()).toBeVisible()

  await colleague.bringToFront()
  const seen = colleague.getByRole('button', { name: /Keys for the night team/ })
  await expect(seen).toHaveCount(3)

  // Moved on one of its places, it is moved on the other as well, and on the hall that this is a half of.
  await page.bringToFront()
  const card = page.getByRole('button', { name: /Keys for the night team/ }).first()
  const times = (await card.textContent())?.match(/\d\d:\d\d/)?.[0]
  await card.hover({ position: { x: 60, y: 20 } })
  const box = await card.boundingBox()
  if (!box) throw new Error('The reservation is out of sight')
  await page.mouse.down()
  await page.mouse.move(box.x + 60, box.y + 56, { steps: 5 })
  await page.mouse.up()
  await colleague.bringToFront()
  await expect(seen.first()).not.toContainText(times ?? '')
  await expect(seen.last()).not.toContainText(times ?? '')
})

test('a new form with only Repeat set asks before it is closed or left', async ({ page }) => {
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  await page.setViewportSize({ width: 1280, height: 1600 })
  await openSignedIn(page, '', ownOrganisation())
  await page.getByRole('link', { name: 'Scheduler' }).click()
  // The agenda names that room, too.
  await expect(page.getByRole('button', { name: /^Change date/ })).toBeVisible()
  await expect(page.getByText('Gatehouse', { exact: true }).first()).toBeVisible()
  const form = page.getByRole('complementary', { name: 'New reservation' })
  const close = () => form.getByRole('button', { name: 'Close', exact: true }).click()
  await pullOver(page, 'Gatehouse')
  await expect(form.getByRole('button', { name: 'Confirm reservation' })).toBeEnabled()
  // Another time is chosen as quickly again.
  await pullOver(page, 'Gatehouse', '23:00')
  await expect(form.getByRole('textbox', { name: 'Start time' })).toHaveValue(/^23/)
  await close()
  await expect(form).toBeHidden()

  await pullOver(page, 'Gatehouse')
  await press('Repeat')
  await page.getByRole('tab', { name: 'Weekly' }).click()
  await press('Done')
  await close()
  await press('Keep editing')
  await page.goBack()
  await press('Discard')
  await expect(page).not.toHaveURL(/scheduler/)
})
