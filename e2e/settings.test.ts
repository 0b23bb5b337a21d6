import { expect, test } from '@playwright/test'
import { openSignedIn, ownOrganisation } from './people'

test('a setting is found by its name, changed and still there later', async ({ page }) => {
  await openSignedIn(page, '#/settings', ownOrganisation())
  const search = page.getByRole('textbox', { name: 'Search settings' })
  await search.fill('printer')
  await expect(page.getByText('No results').last()).toBeVisible()
  await expect(page.getByRole('link', { name: 'Working days' })).toBeVisible()
  await search.fill('END OF')
  await page.getByRole('link', { name: /Working days/ }).click()
  await page.getByRole('option', { name: 'Fri', exact: true }).click()
  await page.getByRole('button', { name: 'Save', exact: true }).click()

  await page.getByRole('link', { name: 'Working days' }).click()
  const friday = page.getByRole('option', { name: 'Fri', exact: true })
  await expect(friday).toHaveAttribute('aria-selected', 'false')
  // What is done with is not on the way back.
  await page.goBack()
  await expect(search).toBeVisible()

  await page.getByRole('link', { name: 'Theme' }).click()
  await page.getByText('Night').click()
  await expect(page.locator('html')).toHaveCSS('color-scheme', 'dark')
  await page.goBack()
  await expect(page.locator('html')).toHaveCSS('color-scheme', 'light')
})

test('people change their picture, their language, and sign out', async ({ page }) => {
  await openSignedIn(page, '#/settings/profile', ownOrganisation())
  const edit = page.getByRole('button', { name: 'Edit' })
  await edit.click()
  const panel = page.getByRole('dialog', { name: 'Profile picture' })
  const file = panel.locator('input[type=file]')
  await file.setInputFiles({ name: 'a.png', mimeType: 'image/png', buffer: Buffer.from('none') })
  await expect(page.getByText('This picture can’t be read').first()).toBeVisible()
  await file.setInputFiles('public/icons/icon-192.png')
  await expect(panel.locator('img')).toHaveAttribute('src', /image\/u\/demo-/i)
  await panel.getByRole('button', { name: 'Remove' }).click()
  await expect(panel.locator('img')).toBeHidden()
  await page.keyboard.press('Escape')

  await page.getByRole('combobox', { name: 'Language' }).selectOption('Deutsch')
  await page.getByRole('button', { name: 'Save', exact: true }).click()
  await expect(page.locator('html')).toHaveAttribute('lang', /de/)
  await expect(page).toHaveURL(/#\/$/)

  // Public groups are for administrators.
  await page.evaluate(() => (location.hash = '/settings/public-groups'))
  await expect(page).toHaveURL(/#\/settings$/)
  await page.getByRole('button', { name: 'Abmelden' }).click()
  await expect(page).not.toHaveURL(/settings/)
  await expect(page.getByRole('textbox').first()).toBeVisible()
})
