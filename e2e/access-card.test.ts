import { expect, test, type Page } from '@playwright/test'

async function signIn(page: Page) {
  await page.getByLabel('Organisation or email').fill('demo')
  await page.getByRole('button', { name: 'Continue' }).click()
  await page.getByLabel('Email', { exact: true }).fill('employee@demo.example')
  await page.getByLabel('Password').fill('demo')
  await page.getByRole('button', { name: 'Sign in', exact: true }).click()
}

test('a link registers an access card, and the visit is counted', async ({ page }) => {
  await page.goto('#/register/card/demo/04A2B61C7F5E80')
  await signIn(page)
  await expect(page.getByText('Your access card is registered').first()).toBeVisible()
  await page.getByRole('button', { name: 'OK' }).click()
  await expect(page).toHaveURL(/#\/$/)

  // The next visit sends the last one. A reload would end it, too, but browsers don't promise that.
  await page.evaluate(() => (location.hash = '/logout'))
  await signIn(page)
  const counted = async () => (await page.request.get('/demo/usage')).text()
  await expect.poll(counted, { timeout: 15_000 }).toContain('authenticated.register-panel-card')
})
