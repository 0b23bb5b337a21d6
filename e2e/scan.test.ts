import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect as expectSoon, test as base } from '@playwright/test'
import { cameraArguments, film } from './fakeCamera'
import { bookDesk, openSignedIn, person } from './people'

/** The whole application opens first, and then what the code needs. */
const expect = expectSoon.configure({ timeout: 15_000 })

/** With a camera that films what the test puts before it. */
const test = base.extend<object, { camera: string }>({
  camera: [
    async ({ browserName }, use, { workerIndex }) =>
      use(join(tmpdir(), `${browserName}-${process.pid}-${workerIndex}.y4m`)),
    { scope: 'worker' },
  ],
  launchOptions: [
    async ({ launchOptions, camera }, use) =>
      use({ ...launchOptions, args: cameraArguments(camera) }),
    { scope: 'worker' },
  ],
})

test('the code on a booked desk checks in at once, a link to it only at a press', async ({
  page,
  camera,
  baseURL,
}, { project }) => {
  const checkIns: string[] = []
  page.on('request', (request) => {
    if (request.url().endsWith('/CheckIn2')) checkIns.push(request.url())
  })
  const dialog = page.getByRole('dialog')

  const client = await person('employee', baseURL)
  const linked = `Linked desk, ${project.name}`
  const link = await bookDesk(client, linked)
  await openSignedIn(page, `#${link}`)
  await expect(dialog).toContainText(linked)
  await expect(dialog.getByRole('button', { name: 'Check in' })).toBeVisible()
  expect(checkIns).toHaveLength(0)
  await dialog.getByRole('button', { name: 'Check in' }).click()
  await expect(page.getByText('You are checked in').first()).toBeVisible()
  expect(checkIns).toHaveLength(1)

  // It is followed again while the application runs, and by now there is nothing to press.
  await page.keyboard.press('Escape')
  await expect(dialog).toBeHidden()
  await page.evaluate((hash) => (location.hash = hash), link)
  await expect(dialog).toContainText(linked)
  await expect(dialog.getByRole('button', { name: 'Check in' })).toBeHidden()

  const scanned = `Scanned desk, ${project.name}`
  film(camera, await bookDesk(client, scanned))
  await page.goto('#/scan')
  await expect(dialog).toContainText(scanned)
  await expect(dialog).toContainText('Checked in')
  expect(checkIns).toHaveLength(2)

  // It stays at hand, and the code before the camera isn't followed anew.
  await page.keyboard.press('Escape')
  await expect(page.getByRole('button', { name: 'View reservation' })).toContainText(scanned)
})

test('a scanned place is booked from when it is free, without what was planned before', async ({
  page,
  camera,
  baseURL,
}) => {
  const client = await person('employee', baseURL)
  const { body } = await client.get('webapi/reporting/getdata/locationfieldsettingandrestype')
  const room = body.records('view').find((place) => place.text('n') === 'Rudder')
  film(camera, `fennoro://demo/CR/${room?.number('id')}`)
  await openSignedIn(page, '#/scan')
  await page.getByRole('dialog').getByRole('button', { name: 'Book', exact: true }).click()
  await expect(page).toHaveURL(/#\/reservation-form$/)
  await expect(page.getByText('Rudder').first()).toBeVisible()
})
