import { expect, test } from '@playwright/test'
import { openSignedIn } from './people'

test('the live view opens from the menu, and leads from one’s own floor to all buildings', async ({
  page,
}) => {
  // Without its map, the buildings can still be chosen.
  await page.route('**/World-*.js', (route) => route.abort())
  await openSignedIn(page)
  await page.getByRole('link', { name: 'Live' }).click()
  await expect(page).toHaveURL(/#\/live-view$/)
  // Which floor it is depends on the hour.
  await expect(page.getByRole('region', { name: /^Floor plan of/ })).toBeVisible()
  await page.getByRole('option', { name: /^Floor 4/ }).click()
  await expect(page.getByRole('region', { name: 'Floor plan of Floor 4' })).toBeVisible()
  await page.getByRole('option', { name: /^Floor 2/ }).click()
  await expect(page.getByRole('region', { name: 'Floor plan of Floor 2' })).toBeVisible()
  const leave = page.getByRole('button', { name: 'View map' })
  await leave.click()
  await expect(page.getByRole('region', { name: 'Floor plan of Harbour House' })).toBeVisible()
  await leave.click()
  await expect(page.getByRole('alert')).toContainText('The map couldn’t be loaded')
  await page.getByRole('button', { name: 'Hudson Works' }).click()
  await expect(page.getByRole('region', { name: 'Floor plan of Loft' })).toBeVisible()
})
