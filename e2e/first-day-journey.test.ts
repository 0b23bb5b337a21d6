import { expect, test, type Page } from '@playwright/test'
import { chooseOrganisation, ownOrganisation, signIn } from './people'

const open = (page: Page, name: string | RegExp) => page.getByRole('link', { name }).click()
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()

/** Once the application is there: the sign-in ends on a page of its own choice. */
async function openSettings(page: Page) {
  await expect(page).not.toHaveURL(/#\/auth/)
  await page.evaluate(() => (location.hash = '#/settings'))
}

test('somebody makes the application their own, and the next person finds nothing of it', async ({
  page,
}) => {
  // Many steps.
  test.slow()
  const organisation = ownOrganisation()
  const html = page.locator('html')
  const search = page.getByRole('textbox', { name: 'Search settings' })
  const friday = page.getByRole('option', { name: 'Fri', exact: true })

  await page.goto('#/settings')
  await chooseOrganisation(page, organisation)
  await signIn(page)

  // Settings are found by what they say, too.
  await search.fill('END OF')
  await open(page, /Working days/)
  await friday.click()
  await press(page, 'Save')
  await expect(search).toBeVisible()

  await open(page, 'Theme')
  await page.getByText('Night').click()
  await expect(html).toHaveCSS('color-scheme', 'dark')
  // What was only tried on comes off.
  await page.goBack()
  await expect(html).toHaveCSS('color-scheme', 'light')
  await open(page, 'Theme')
  await page.getByText('Night').click()
  await press(page, 'Save')
  await expect(search).toBeVisible()

  await open(page, 'Groups')
  await press(page, 'New group')
  await page.getByRole('textbox', { name: 'Group name' }).fill('Lunch on Thursdays')
  await press(page, 'Add')
  const members = page.getByRole('dialog', { name: 'Members' })
  await members.getByRole('textbox').fill('Tomasz')
  await members.getByRole('button', { name: 'Add' }).first().click()
  await members.getByRole('button', { name: 'Done' }).click()
  await press(page, 'Create group')
  await expect(page.getByText('Lunch on Thursdays')).toBeVisible()

  await openSettings(page)
  await open(page, /Mira/)
  await press(page, 'Edit: Profile picture')
  const panel = page.getByRole('dialog', { name: 'Profile picture' })
  const file = panel.locator('input[type=file]')
  await file.setInputFiles({ name: 'a.png', mimeType: 'image/png', buffer: Buffer.from('none') })
  await expect(page.getByText('This picture can’t be read').first()).toBeVisible()
  await file.setInputFiles('public/icons/icon-192.png')
  const picture = panel.locator('img')
  await panel.getByRole('button', { name: 'Remove' }).click()
  await expect(picture).toBeHidden()
  await file.setInputFiles('public/icons/icon-180.png')
  await expect(picture).toHaveAttribute('src', /image\/u\/demo-/i)
  const source = (await picture.getAttribute('src')) ?? ''
  await page.keyboard.press('Escape')
  await expect(panel).toBeHidden()
  await page.getByRole('combobox', { name: 'Language' }).selectOption('Deutsch')
  await press(page, 'Save')
  await expect(html).toHaveAttribute('lang', /de/)
  await expect(page).toHaveURL(/#\/$/)

  // These are for administrators.
  await page.evaluate(() => (location.hash = '#/settings/public-groups'))
  await expect(page).toHaveURL(/#\/settings$/)
  await press(page, 'Abmelden')
  await expect(page).toHaveURL(/#\/auth/)
  const stored = await page.evaluate(() => JSON.stringify({ ...localStorage, ...sessionStorage }))
  expect(stored).not.toContain('profile')

  await chooseOrganisation(page, organisation)
  await signIn(page, 'demo', 'scheduler')
  await openSettings(page)
  await expect(page.getByRole('heading', { name: 'Settings' })).toBeVisible()
  await expect(html).toHaveCSS('color-scheme', 'light')
  await expect(page.locator(`img[src="${source}"]`)).toHaveCount(0)
  await open(page, 'Working days')
  await expect(friday).toHaveAttribute('aria-selected', 'true')
  await page.goBack()
  await open(page, 'Groups')
  await expect(page.getByRole('textbox', { name: 'Search groups' })).toBeVisible()
  await expect(page.getByRole('status', { name: 'Loading' })).toBeHidden()
  await expect(page.getByText('Lunch on Thursdays')).toHaveCount(0)

  // It waits for the first one.
  await openSettings(page)
  await press(page, 'Sign out')
  await chooseOrganisation(page, organisation)
  await signIn(page)
  await expect(html).toHaveAttribute('lang', /de/)
  await expect(html).toHaveCSS('color-scheme', 'dark')
  await page.evaluate(() => (location.hash = '#/settings/groups'))
  await expect(page.getByText('Lunch on Thursdays')).toBeVisible()
})
