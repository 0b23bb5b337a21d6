import { expect, test } from '@playwright/test'
import { openSignedIn } from './people'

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
    const name = await cards.nth(index).getByRole('heading').innerText()
    await cards.nth(index).getByRole('heading').getByRole('button').click()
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
