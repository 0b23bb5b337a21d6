import { expect, test, type Page } from '@playwright/test'
import { foundPlaces, openDay, openSignedIn, ownOrganisation } from './people'

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()

test('links and Back ask before what was typed is lost, and Back first closes what lies over the form', async ({
  page,
  isMobile,
}) => {
  await openSignedIn(page, '', ownOrganisation())
  await openDay(page, 1)
  const agenda = page.getByRole('button', { name: /Show calendar/ })
  // A rule refuses short meetings in the halls.
  const places = foundPlaces(page).getByRole('heading', { name: /^(?!Conference Hall)./ })
  async function openForm() {
    await page.getByRole('button', { name: /^New/ }).click()
    await page.getByTitle('Meeting rooms', { exact: true }).click()
    await places.getByRole('button').first().click()
    if (!isMobile) await press(page, 'Select location')
    await expect(page.getByRole('button', { name: 'Confirm reservation' })).toBeEnabled()
  }
  await openForm()
  await page.goBack()
  await expect(agenda).toBeVisible()
  await openForm()

  await page.getByLabel('Subject').fill('Quiet work')
  await press(page, 'Repeat')
  await expect(page.getByRole('dialog', { name: 'Repeat' })).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('dialog')).toBeHidden()
  await page.goBack()
  await press(page, 'Keep editing')
  await expect(page.getByLabel('Subject')).toHaveValue('Quiet work')
  await page.goBack()
  await press(page, 'Discard')
  await expect(agenda).toBeVisible()

  // Phones show no links beside the form.
  if (!isMobile) {
    await openForm()
    await page.getByLabel('Subject').fill('Quiet work')
    for (const answer of ['Keep editing', 'Discard']) {
      await expect(page.getByLabel('Subject')).toHaveValue('Quiet work')
      await page.getByRole('navigation').getByText('Agenda').click()
      await press(page, answer)
    }
    await expect(agenda).toBeVisible()
  }

  // The form's own button asks once.
  await openForm()
  await page.getByLabel('Subject').fill('Quiet work')
  await press(page, 'Back')
  await press(page, 'Discard')
  await expect(agenda).toBeVisible()
})

test('Back also asks behind an address that was typed into the open application', async ({
  page,
  isMobile,
}) => {
  await openSignedIn(page, '', ownOrganisation())
  await openDay(page, 1)
  await page.goto('#/book')
  await foundPlaces(page).getByRole('heading').getByRole('button').first().click()
  if (!isMobile) await press(page, 'Select location')
  await press(page, 'Repeat')
  await page.getByRole('tab', { name: 'Weekly' }).click()
  await press(page, 'Done')
  // Back would only close it.
  await expect(page.getByRole('dialog')).toBeHidden()
  for (const answer of ['Keep editing', 'Discard']) {
    await page.goBack()
    await press(page, answer)
  }
  await expect(page.getByRole('button', { name: /Show calendar/ })).toBeVisible()
})
