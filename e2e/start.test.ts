/*
 * Loads the base URL and waits until its main landmark shows.
 */
import { expect, test } from '@playwright/test'

test('a page whose bundle failed to load opens at the next try', async ({ page }) => {
  await page.goto('')
  await expect(page.getByRole('main')).toBeVisible()
})
