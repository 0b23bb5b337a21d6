import { expect, test } from '@playwright/test'
import { DAY, HOUR, toWire } from '../demo/dates'
import { openSignedIn, person } from './people'

test('a booking is repeated, and what is changed on single days outlives later changes', async ({
  page,
  baseURL,
}, { project }) => {
  const client = await person('employee', baseURL)
  const { body } = await client.get('webapi/reporting/getdata/locationfieldsettingandrestype')
  const room = body.records('view').find((place) => place.text('n') === 'Lighthouse')
  // Far ahead, where nobody has booked yet, and for each project another hour.
  const start =
    Math.floor(Date.now() / DAY) * DAY + 100 * DAY + (project.name === 'phone' ? 9 : 14) * HOUR
  const saved = await client.post('Services/ReservationsWS.svc/Save6', {
    subject: 'Critique',
    locations: [room?.number('id')],
    hosts: [client.id],
    startDate: toWire(start),
    endDate: toWire(start + HOUR),
    timezone: 'UTC',
  })
  const address = `#/reservation-form/${saved.body.text('id')}/0001-01-01T00:00:00.000Z`
  const panel = (name: string) => page.getByRole('dialog', { name, exact: true })
  const repeat = panel('Repeat')
  const dates = panel('Dates')
  async function saveForm() {
    const answer = page.waitForResponse('**/Save6')
    await page.getByRole('button', { name: 'Save', exact: true }).click()
    expect((await answer).ok()).toBe(true)
    await expect(page).not.toHaveURL(/reservation-form/)
  }

  await openSignedIn(page, address)
  await page.getByRole('button', { name: 'Repeat' }).click()
  await repeat.getByRole('tab', { name: 'Weekly' }).click()
  await repeat.getByRole('textbox', { name: 'After … dates' }).fill('4')
  await repeat.getByRole('button', { name: '4 Dates' }).click()
  await dates.getByRole('checkbox').nth(1).click()
  await dates.getByRole('button', { name: 'Change this booking' }).nth(2).click()
  const changed = page.getByRole('dialog').last()
  await changed.getByRole('button', { name: 'Preparation and clean-up' }).click()
  await changed.getByLabel('Clean-up time').selectOption({ label: '15 min' })
  await changed.getByRole('button', { name: 'Done' }).click()
  await dates.getByRole('button', { name: 'Close', exact: true }).click()
  await repeat.getByRole('button', { name: 'Done' }).click()
  await expect(repeat).toBeHidden()
  await saveForm()

  await page.goto(address)
  await page.getByLabel('Subject').fill('Design critique')
  await saveForm()

  await page.goto(address)
  await page.getByRole('button', { name: 'Repeat' }).click()
  await repeat.getByRole('button', { name: '4 Dates' }).click()
  await dates.getByRole('button', { name: '2 Changed' }).click()
  await expect(dates.getByRole('checkbox')).toHaveCount(2)
  await expect(dates.getByRole('checkbox').first()).not.toBeChecked()
  await expect(dates.getByRole('listitem').last()).toContainText('15 min')
})
