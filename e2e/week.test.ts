/*
 * Plans one Thursday through the week view: the status is set to the office, a desk is quickly
 * booked, and the status then changes to home, which releases the desk. The date is worked out
 * from today and reached through the calendar dialog, so the test can run on any day.
 */
import { expect, test, type Page } from '@playwright/test'
import { openSignedIn } from './people'

/** Thursday, some weeks from now: nothing that others do at the same time touches it. */
function thursdayIn(weeks: number) {
  const day = new Date()
  // Goes back to the latest Thursday, then ahead by whole weeks. On a Wednesday, (3 + 3) % 7 = 6
  // days back and 21 ahead for three weeks make 15 days from now.
  day.setDate(day.getDate() - ((day.getDay() + 3) % 7) + 7 * weeks)
  return day
}

async function goTo(page: Page, day: Date) {
  await page.getByRole('button', { name: 'Change date' }).click()
  const calendar = page.getByRole('dialog')
  await calendar.getByRole('button', { name: 'Go to today' }).click()
  const now = new Date()
  // Counts across a new year: from December to January is 12 + 0 - 11 = 1 press.
  const months = 12 * (day.getFullYear() - now.getFullYear()) + day.getMonth() - now.getMonth()
  for (let month = 0; month < months; month++)
    await calendar.getByRole('button', { name: 'Next month' }).click()
  const date = String(day.getDate()).padStart(2, '0')
  // The month counts from zero and isn't padded, but the day is: 5 March ends in `-2-05`.
  await calendar.locator(`[data-date="${day.getFullYear()}-${day.getMonth()}-${date}"]`).click()
  await calendar.getByRole('button', { name: 'Confirm' }).click()
}

test('somebody plans a Thursday in the office, and then stays at home', async ({ page }, {
  project,
}) => {
  // A whole morning's planning in one go.
  test.slow()
  await openSignedIn(page)
  await page.getByRole('link', { name: 'Week view' }).click()
  // The phone project gets a week of its own.
  const day = thursdayIn(project.name === 'phone' ? 3 : 4)
  await goTo(page, day)
  const thursday = page.getByRole('region', { name: `${day.getDate()} Thursday` })
  const status = thursday.getByRole('combobox', { name: 'Change status' })
  const dialog = page.getByRole('dialog')

  await status.click()
  await dialog.getByRole('option', { name: 'In the office' }).click()
  await expect(status).toContainText('In the office')
  await thursday.getByRole('button', { name: 'Quick book' }).click()
  await expect(page.getByText('Reservation saved').first()).toBeVisible()
  const desk = thursday.getByRole('article').filter({ hasText: /^08:00/ })
  await expect(desk).toBeVisible()

  await status.click()
  await dialog.getByRole('option', { name: 'At home' }).click()
  await expect(dialog.getByText('What about your reservations that day?')).toBeVisible()
  await expect(dialog.getByRole('checkbox', { name: 'Release my desk' })).toBeChecked()
  await dialog.getByRole('button', { name: 'Confirm' }).click()
  await expect(status).toContainText('At home')
  // The reservation stays listed after its release.
  await expect(desk).toContainText('Ended early')
  await expect(thursday.getByRole('button', { name: 'Quick book' })).toBeVisible()
})
