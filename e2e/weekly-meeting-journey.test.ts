import { expect, test } from '@playwright/test'
import { HOUR, toWire } from '../demo/dates'
import { openDay, openSignedIn, ownOrganisation, person } from './people'

const people = ['Tomasz', 'Priya', 'Samuel', 'Ingrid', 'Jun']

test('a weekly meeting keeps its rooms, people, coffee and changed days', async ({
  page,
  baseURL,
  isMobile,
}) => {
  // Many steps.
  test.slow()
  const organisation = ownOrganisation()
  const panel = (name: string) => page.getByRole('dialog', { name, exact: true })
  const press = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).click()

  // Somebody else has one of the rooms on the third day.
  const colleague = await person('scheduler', baseURL, organisation)
  const { body } = await colleague.get('webapi/reporting/getdata/locationfieldsettingandrestype')
  const room = body.records('view').find((place) => place.text('n') === 'Lighthouse')
  // In a week, before the others come, or on the Monday after that.
  const weekday = await page.evaluate(() => new Date().getDay())
  const ahead = 7 + ({ 0: 1, 6: 2 }[weekday] ?? 0)
  const third = await page.evaluate((days) => {
    const now = new Date()
    return Date.UTC(now.getFullYear(), now.getMonth(), now.getDate() + days, 8)
  }, ahead + 14)
  const taken = await colleague.post('Services/ReservationsWS.svc/Save6', {
    subject: 'Board',
    locations: [room?.number('id')],
    hosts: [colleague.id],
    startDate: toWire(third),
    endDate: toWire(third + HOUR),
  })
  expect(taken.status).toBe(200)

  await openSignedIn(page, '', organisation)
  await openDay(page, ahead)
  await press(/^New/)
  // An empty day offers the same.
  await page.getByTitle('Meeting rooms', { exact: true }).click()
  const places = page.getByRole('list').getByRole('article')
  await places.getByRole('button', { name: 'Lighthouse', exact: true }).click()
  if (!isMobile) await press('Select location')

  await page.getByLabel('Subject').fill('Roadmap')
  await press('Attendees See all')
  for (const name of people) {
    await page.getByRole('textbox', { name: 'Add a required attendee' }).fill(name)
    const found = panel('Attendees').getByRole('listitem').filter({ hasText: name }).first()
    await found.getByRole('button', { name: 'Required' }).click()
  }
  await press('Confirm')
  await press(isMobile ? 'Add or change locations' : 'Manage locations')
  await panel('Manage locations')
    .getByRole('button', { name: 'Select location', exact: true })
    .first()
    .click()
  await panel('Manage locations').getByRole('button', { name: 'Done' }).click()
  await press('Catering Show')
  await press('Add an order')
  await press(/^Coffee and tea/)
  await page
    .getByRole('group', { name: /^Large pot/ })
    .getByRole('button', { name: 'One more' })
    .click()
  await press('Done')
  await panel('Order items').getByRole('button', { name: 'Done', exact: true }).click()

  await press('Repeat')
  await panel('Repeat').getByRole('tab', { name: 'Weekly' }).click()
  await panel('Repeat').getByRole('textbox', { name: 'After … dates' }).fill('4')
  await press(/^4 dates/)
  await expect(panel('Dates').getByRole('button', { name: '1 Already booked' })).toBeVisible()
  await panel('Dates').getByRole('button', { name: 'Change this booking' }).nth(2).click()
  await press('Fix')
  await press(/^Start at/)
  await press('Done')
  await expect(panel('Dates').getByRole('button', { name: '0 Already booked' })).toBeVisible()
  await panel('Dates').getByRole('checkbox').nth(1).click()
  await panel('Dates').getByRole('button', { name: 'Close', exact: true }).click()
  await panel('Repeat').getByRole('button', { name: 'Done' }).click()
  const saved = page.waitForResponse('**/Save6')
  await press('Confirm reservation')
  const { id } = await (await saved).json()
  await expect(page.getByRole('article').filter({ hasText: 'Roadmap' })).toContainText('08:00')

  await page.goto(`#/reservation-form/${id}/0001-01-01T00:00:00.000Z`)
  const form = page.getByRole('main')
  await expect(form).toContainText('After 4 dates')
  for (const name of people) await expect(form).toContainText(name)
  for (const name of ['Lighthouse', 'Beacon']) await expect(form).toContainText(name)
  await expect(form).toContainText('Large pot')
  await press('Repeat')
  await press(/^4 dates/)
  await panel('Dates').getByRole('button', { name: '2 Changed' }).click()
  const changed = panel('Dates').getByRole('listitem')
  await expect(changed).toHaveCount(2)
  await expect(changed.first().getByRole('checkbox')).not.toBeChecked()
  await expect(changed.last()).toContainText('09:10')
  await panel('Dates').getByRole('button', { name: 'Close', exact: true }).click()
  await panel('Repeat').getByRole('button', { name: 'Close', exact: true }).click()
  await expect(form.getByRole('button', { name: 'Save', exact: true })).toBeDisabled()
})
