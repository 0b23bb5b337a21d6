import { expect, test, type Page } from '@playwright/test'
import { openSignedIn, ownOrganisation } from './people'

const assistant = (page: Page) => page.getByRole('dialog', { name: 'Digital assistant' })

async function press(page: Page, name: string) {
  await assistant(page).getByRole('button', { name, exact: true }).first().click()
}

test('a desk is booked once, though the chat closes before that is written down', async ({
  page,
}) => {
  await openSignedIn(page, '#/chat/bot/plan-my-week', ownOrganisation())
  await press(page, 'Tomorrow')
  await press(page, 'Anyone')
  await press(page, 'Anywhere')
  await press(page, 'Select')
  await press(page, 'Leave them out')
  let saves = 0
  page.on('request', (request) => (saves += Number(request.url().endsWith('/Save6'))))
  const isLost = (body: string) => body.includes('reservationid":"')
  await page.route('**/updatecontext', (route) =>
    isLost(route.request().postData() ?? '') ? route.abort() : route.continue(),
  )
  await press(page, 'Book it')
  await expect(page.getByText('Reservation confirmed')).toBeVisible()

  await page.unroute('**/updatecontext')
  await page.reload()
  await expect(page.getByText('Reservation confirmed')).toBeVisible()
  await expect(assistant(page).getByRole('button', { name: 'Edit' })).toHaveCount(1)
  expect(saves).toBe(1)

  await page.goBack()
  await expect(assistant(page)).toBeHidden()
})

test('a chat can be held by keyboard alone, and leads back to any answer', async ({
  page,
  isMobile,
}) => {
  test.skip(isMobile, 'Phones have no keyboard')
  await openSignedIn(page)
  await page.getByRole('button', { name: 'New reservation' }).click()
  await page.getByRole('link', { name: 'Plan my week' }).focus()
  await page.keyboard.press('Enter')
  await expect(page.getByRole('button', { name: 'Another day' })).toBeVisible()
  await page.getByRole('button', { name: 'Another day' }).focus()
  await page.keyboard.press('Enter')
  await expect(page.getByRole('gridcell').and(page.locator(':focus'))).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(page.getByRole('button', { name: 'Another day' })).toBeFocused()
  await page.keyboard.press('Enter')
  await page.keyboard.press('ArrowRight')
  await page.keyboard.press('Enter')
  // The next answers take over.
  await expect(assistant(page).locator('button:focus')).toBeVisible()
  await expect(assistant(page).getByRole('button', { name: 'Anyone' })).toBeVisible()
  await assistant(page).getByRole('button', { name: 'Edit' }).press('Enter')
  await expect(page.getByRole('button', { name: 'Another day' })).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(assistant(page)).toBeHidden()
})
