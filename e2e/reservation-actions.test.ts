import { expect, test } from '@playwright/test'
import { bookDesk, openSignedIn, ownOrganisation, person } from './people'

test('a day’s reservation is checked in, given more time and deleted', async ({ page, baseURL }, {
  project,
}) => {
  const subject = `Focus time, ${project.name}`
  const organisation = ownOrganisation()
  // A rule asks back before meetings with guests from outside are deleted.
  await bookDesk(await person('employee', baseURL, organisation), subject, { categories: [2] })
  await openSignedIn(page, '', organisation)
  const entry = page.getByRole('article').filter({ hasText: subject })
  const dialog = page.getByRole('dialog')
  async function choose(option: string) {
    await entry.getByRole('button', { name: 'Options' }).click()
    await dialog.getByRole('button', { name: option }).click()
  }
  // Around midnight the day stands before the time.
  const end = async () => /– (.+)/.exec(await entry.innerText())?.[1]

  // Out of reach at first: nothing is pretended, and the second try counts.
  await page.route('**/CheckIn2', (route) => route.abort(), { times: 1 })
  await entry.getByRole('button', { name: 'Check in' }).click()
  await expect(dialog).toContainText('It isn’t known yet')
  await expect(entry).not.toContainText('Checked in')
  await dialog.getByRole('button', { name: 'Try again' }).click()
  await expect(entry).toContainText('Checked in')

  const firstEnd = await end()
  await choose('Extend by 15 min')
  await expect.poll(end).not.toBe(firstEnd)
  await expect(page.getByText('The reservation is extended').first()).toBeVisible()

  // First the application asks back, then the rule.
  const question = page.getByRole('dialog', { name: 'Delete this reservation?' })
  await choose('Delete')
  await question.getByRole('button', { name: 'Cancel' }).click()
  await expect(question).toBeHidden()
  await dialog.getByRole('button', { name: 'Delete' }).click()
  await question.getByRole('button', { name: 'Confirm' }).click()
  await expect(question).toBeHidden()
  await dialog.getByRole('button', { name: 'Cancel' }).click()
  await expect(dialog).toBeHidden()
  await expect(entry).toBeVisible()
  await choose('Delete')
  await question.getByRole('button', { name: 'Confirm' }).click()
  await expect(question).toBeHidden()
  await dialog.getByRole('button', { name: 'Confirm' }).click()
  await expect(entry).toBeHidden()
})

test('a link in a mail accepts an invitation once', async ({ page, baseURL }, { project }) => {
  const subject = `Fire drill, ${project.name}`
  const host = await person('scheduler', baseURL)
  const { id } = await person('employee', baseURL)
  await bookDesk(host, subject, { requiredAttendees: [id] })
  await page.goto(new URL('/demo/mail', baseURL).href)
  const mail = page.locator('h2', { hasText: subject })
  const link = mail.locator('xpath=following::a[1]')
  const route = (await link.getAttribute('href'))?.split('#')[1]

  const actions: string[] = []
  page.on('request', (request) => {
    if (request.url().includes('webapi/action/')) actions.push(request.url())
  })
  await openSignedIn(page)
  await expect(page.getByRole('article').filter({ hasText: subject })).toContainText('Accept')
  await page.evaluate((hash) => (location.hash = hash), route ?? '')
  await expect(page.getByText(`You accepted “${subject}”.`).first()).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('article').filter({ hasText: subject })).not.toContainText('Accept')
  expect(actions).toHaveLength(1)
})
