import { expect, test } from '@playwright/test'
import { openDay, openSignedIn, ownOrganisation } from './people'

test('a colleague is found in the live view, and a desk is booked near them', async ({
  page,
  isMobile,
}) => {
  // Many steps.
  test.slow()
  const press = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).click()
  const panel = page.getByRole('dialog')

  await openSignedIn(page, '', ownOrganisation())
  await page.getByRole('link', { name: 'Live' }).click()
  await press(/^Find a colleague/)
  await page.getByRole('textbox', { name: 'Search for people or groups' }).fill('Jun K')
  await press('Show where Jun Kowalczyk is')
  await panel.getByRole('button', { name: /^Show 4\.1/ }).click()
  await expect(panel).toBeHidden()
  await expect(page.getByRole('region', { name: 'Floor plan of Floor 4' })).toBeVisible()
  await expect(page.getByRole('heading', { name: /^4\.1/ })).toBeVisible()

  // On the next working day both come in.
  await page.getByRole('link', { name: 'Agenda', exact: true }).first().click()
  const weekday = await page.evaluate(() => new Date().getDay())
  await openDay(page, { 5: 3, 6: 2 }[weekday] ?? 1)
  await press(/^New/)
  await panel.getByRole('button', { name: 'All day' }).first().click()
  await press('Near colleagues')
  await press('Jun Kowalczyk')
  await press('Confirm')
  const near = page.getByRole('article').filter({ hasText: 'Same floor as Jun Kowalczyk' }).first()
  // Not innerText: places below the screen are laid out only when one gets there.
  const desk = (await near.getByRole('heading').textContent())?.trim()
  await near.getByRole('heading').getByRole('button').click()
  if (!isMobile) await press('Select location')
  await press('Confirm reservation')
  await expect(page.getByRole('article', { name: desk })).toContainText('08:00 – 18:00')
})
