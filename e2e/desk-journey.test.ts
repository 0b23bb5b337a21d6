import { expect, test } from '@playwright/test'
import { foundPlaces, openDay, openSignedIn, ownOrganisation } from './people'

test('a desk is booked for tomorrow, moved to another day and deleted', async ({
  page,
  isMobile,
}) => {
  // Many steps.
  test.slow()
  let saves = 0
  page.on('request', (request) => {
    if (request.url().endsWith('/Save6')) saves++
  })
  await openSignedIn(page, '', ownOrganisation())
  await openDay(page, 1)
  const chosenDay = page.getByRole('option', { selected: true })
  const tomorrow = (await chosenDay.textContent()) ?? ''
  await expect(chosenDay).not.toHaveAttribute('aria-current')

  await page.getByRole('button', { name: /^New/ }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'All day' }).first().click()
  const place = foundPlaces(page).getByRole('article').first().getByRole('heading')
  await expect(place).toHaveText(/\S/)
  const desk = await place.innerText()
  await place.getByRole('button').click()
  if (!isMobile) await page.getByRole('button', { name: 'Select location' }).click()
  await page.getByRole('button', { name: 'Confirm reservation' }).dblclick()

  // It is named after the desk, and whoever has one comes in.
  const entry = page.getByRole('article', { name: desk })
  await expect(entry).toContainText('08:00 – 18:00')
  await expect(entry).toContainText(`${desk}, `)
  // Late in the evening, an online meeting goes on into that day.
  await expect(page.getByRole('combobox', { name: /^Change status/ })).toContainText(
    /In the office|Mixed/,
  )
  await expect(chosenDay).toContainText(/\d+/.exec(tomorrow)?.[0] ?? 'a day')
  expect(saves).toBe(1)

  // Its toast makes way for the menu.
  const toast = page.getByText('Reservation saved').first()
  await expect(toast).toBeVisible()
  await page.getByRole('button', { name: /^New/ }).click()
  await expect(toast).toBeHidden({ timeout: 3000 })
  await page.keyboard.press('Escape')

  // So far ahead, nobody else has booked.
  await entry.getByRole('button', { name: 'Edit' }).click()
  await page.getByRole('button', { name: /^Date, / }).click()
  await page.getByRole('button', { name: 'Next month' }).click()
  await page.getByRole('gridcell', { name: '28' }).click()
  await page.getByRole('button', { name: 'Confirm', exact: true }).click()
  await page.getByRole('button', { name: 'Save', exact: true }).dblclick()
  await expect(chosenDay).toContainText('28')
  await expect(entry).toContainText('08:00 – 18:00')
  expect(saves).toBe(2)

  // The form that is done lies on no way back.
  await page.goBack()
  await expect(page).not.toHaveURL(/reservation-form/)
  await expect(entry).toBeVisible()
  await entry.getByRole('button', { name: 'Options' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
  await page.getByRole('button', { name: 'Confirm', exact: true }).click()
  await expect(entry).toBeHidden()
})
