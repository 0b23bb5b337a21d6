import { expect, test } from '@playwright/test'

test('a link registers an access card, and the visit is counted', async ({ page }) => {
  await page.goto('#/register/card/demo/04A2B61C7F5E80')
  await page.getByLabel('Organisation or e-mail').fill('demo')
  await page.getByRole('button', { name: 'Continue' }).click()
  await page.getByLabel('E-mail', { exact: true }).fill('employee@demo.example')
  await page.getByLabel('Password').fill('demo')
  await page.getByRole('button', { name: 'Sign in', exact: true }).click()
  await expect(page.getByText('Your access card is registered').first()).toBeVisible()
  // Counting begins a little later than the page.
  await page.waitForTimeout(2500)
  await page.getByRole('button', { name: 'OK' }).click()
  await expect(page).toHaveURL(/#\/$/)

  // Sent while the page goes away, which no browser reports reliably.
  await page.reload()
  const counted = async () => (await page.request.get('/demo/usage')).text()
  await expect.poll(counted).toContain('authenticated.register-panel-card')
})
