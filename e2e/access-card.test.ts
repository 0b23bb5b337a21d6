import { expect, test } from '@playwright/test'
import { chooseOrganisation, signIn } from './people'

test('a link registers an access card, and the visit is counted', async ({ page }) => {
  await page.goto('#/register/card/demo/04A2B61C7F5E80')
  await chooseOrganisation(page)
  await signIn(page)
  await page.getByRole('button', { name: 'Register access card' }).click()
  await expect(page.getByText('Your access card is registered').first()).toBeVisible()
  await page.getByRole('button', { name: 'OK' }).click()
  await expect(page).toHaveURL(/#\/$/)

  // The next visit sends the last one. A reload would end it, too, but browsers don't promise that.
  await page.evaluate(() => (location.hash = '/logout'))
  await chooseOrganisation(page)
  await signIn(page)
  const counted = async () => (await page.request.get('/demo/usage')).text()
  await expect.poll(counted, { timeout: 15_000 }).toContain('authenticated.register-panel-card')
})
