import { expect, test, type Page } from '@playwright/test'
import { answer, asks } from '../demo/chats/chart'
import { DAY, HOUR, toIso, toWire } from '../demo/dates'
import { RECURRENCE_RANGES, RECURRENCE_TYPES } from '../src/core/codes'
import { openDay, openSignedIn, ownOrganisation, person } from './people'

const assistant = (page: Page) => page.getByRole('dialog', { name: 'Digital assistant' })

async function press(page: Page, name: string) {
  await assistant(page).getByRole('button', { name, exact: true }).first().click()
}

test('a chat that is reloaded in the middle, and hears nothing at the end, books one desk', async ({
  page,
}) => {
  // Many steps, and the assistant lets people read.
  test.slow()
  let saves = 0
  page.on('request', (request) => (saves += Number(request.url().endsWith('/Save6'))))
  await openSignedIn(page, '', ownOrganisation())
  await openDay(page, 1)
  const desks = page.getByRole('article').filter({ hasText: 'Desk' })
  await expect(page.getByRole('status', { name: 'Loading' })).toBeHidden()
  const before = await desks.count()
  await page.evaluate(() => (location.hash = '#/chat/bot/find-a-desk'))

  // An answer that is still on its way survives the reload.
  await page.route('**/updatecontext', () => {}, { times: 1 })
  await press(page, 'Tomorrow')
  await press(page, 'Anyone')
  await page.reload()
  await expect(assistant(page).getByRole('button', { name: 'Edit' })).toHaveCount(2)
  await press(page, 'Anywhere')
  // A rule refuses this desk.
  const desk = assistant(page).getByRole('article').filter({ hasNotText: '2.104' })
  await desk.getByRole('button', { name: 'Select', exact: true }).first().click()

  // After a failed save, the chat's address alone books nothing.
  const refusal = { status: 400, json: { message: 'Closed for maintenance' } }
  await page.route('**/Save6', (save) => save.fulfill(refusal), { times: 1 })
  await press(page, 'Book it')
  await expect(assistant(page).getByRole('alert')).toContainText('Closed for maintenance')
  await page.reload()
  await expect(assistant(page).getByRole('alert')).toContainText('No reservation has been found')
  expect(saves).toBe(1)

  // The server books, but neither can it say so, nor is it written down in the chat.
  let goOn = () => {}
  await page.route('**/Save6', async (save) => {
    await new Promise<void>((resolve) => (goOn = resolve))
    await save.fetch()
    await save.abort()
  })
  await page.route('**/updatecontext', (route) =>
    route.request().postData()?.includes('reservationid":"') ? route.abort() : route.continue(),
  )
  await press(page, 'Try again')
  await expect.poll(() => saves).toBe(2)
  // Whoever went back now would book another place beside it.
  await expect(assistant(page).getByRole('button', { name: 'Edit' })).toHaveCount(0)
  goOn()
  await expect(page.getByText('Reservation confirmed')).toBeVisible()
  await page.unroute('**/updatecontext')
  // As in another tab, which knows of nothing that wasn't written.
  await page.evaluate(() => sessionStorage.clear())
  await page.reload()
  await expect(page.getByText('Reservation confirmed')).toBeVisible()
  await expect(assistant(page).getByRole('button', { name: 'Edit' })).toHaveCount(1)
  expect(saves).toBe(2)

  await assistant(page).getByRole('button', { name: 'Close' }).click()
  await expect(assistant(page)).toBeHidden()
  await openDay(page, 1)
  await expect(desks).toHaveCount(before + 1)
})

test('a chat can be held by keyboard alone, and leads back to any answer', async ({
  page,
  isMobile,
}) => {
  test.skip(isMobile, 'Phones have no keyboard')
  await openSignedIn(page)
  await page.getByRole('button', { name: 'New reservation' }).click()
  await page.getByRole('link', { name: 'Find me a desk' }).focus()
  await page.keyboard.press('Enter')
  await expect(page.getByRole('button', { name: 'Another day' })).toBeVisible()
  await page.getByRole('button', { name: 'Another day' }).focus()
  await page.keyboard.press('Enter')
  const focusedDay = page.getByRole('gridcell').and(page.locator(':focus'))
  await expect(focusedDay).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(page.getByRole('button', { name: 'Another day' })).toBeFocused()
  await page.keyboard.press('Enter')
  await expect(focusedDay).toBeVisible()
  await page.keyboard.press('ArrowRight')
  await page.keyboard.press('Enter')
  // The next answers take over.
  await expect(assistant(page).locator('button:focus')).toBeVisible()
  await expect(assistant(page).getByRole('button', { name: 'Anyone' })).toBeVisible()
  await assistant(page).getByRole('button', { name: 'Edit' }).press('Enter')
  await expect(page.getByRole('button', { name: 'Another day' })).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(assistant(page)).toBeHidden()
})

for (const [way, isOneDate] of [
  ['Go to the form', false],
  ['Move it', true],
] as const)
  test(`a chat’s change of a meeting is saved at the form’s first press: ${way}`, async ({
    page,
    baseURL,
  }) => {
    const organisation = ownOrganisation()
    const client = await person('employee', baseURL, organisation)
    const { body } = await client.get('webapi/reporting/getdata/locationfieldsettingandrestype')
    const [from, to] = ['Compass', 'Lighthouse'].map((name) =>
      body
        .records('view')
        .find((place) => place.text('n') === name)
        ?.number('id'),
    )
    const start = Math.floor(Date.now() / DAY) * DAY + 100 * DAY + 9 * HOUR
    const timezone = 'UTC'
    const daily = {
      recurrencetype: RECURRENCE_TYPES.DAILY,
      range: RECURRENCE_RANGES.END_AFTER,
      endafter: 2,
    }
    const saved = await client.post('Services/ReservationsWS.svc/Save6', {
      subject: 'Critique',
      notes: 'Bring the figures',
      locations: [from],
      requiredAttendees: [7],
      startDate: toWire(start),
      endDate: toWire(start + HOUR),
      ...(isOneDate && daily),
      timezone,
    })
    const id = saved.body.text('id')
    // A rule refuses this subject in this room.
    const moved = {
      subject: 'Summer party',
      locations: [to],
      startdate: toIso(start + 4 * HOUR),
      enddate: toIso(start + 5 * HOUR),
      ...(isOneDate && { occurrencedate: toIso(start), reservationrecurrence: daily }),
      timezone,
    }
    const link = { label: 'Move it', path: 5, reservation: { ...moved, id } }
    const value = { reservationsuggestion: { ...moved, reservationid: id } }
    const states = {
      place: asks('suggestion', 'text', 'booking', [
        answer('This one', value),
        { widget: 'navigate', code: `fns.runtime.exec(${JSON.stringify([link])})` },
      ]),
      booking: asks('reservation', 'reservationConfirmation', 'place', [
        { widget: 'reservationConfirmation', baseContextProperty: 'suggestion' },
      ]),
    }
    const statechart = JSON.stringify({ initial: 'place', states })
    await page.route('**/chat/definition/feedback', async (route) =>
      route.fulfill({ json: { ...(await (await route.fetch()).json()), statechart } }),
    )
    await openSignedIn(page, '#/chat/bot/feedback', organisation)
    if (way === 'Go to the form') await press(page, 'This one')
    await page.getByRole('button', { name: way }).click()

    await page.getByLabel('Subject').fill('Atlas')
    const saving = page.waitForResponse('**/Save6', { timeout: 10_000 })
    await page.getByRole('button', { name: 'Save', exact: true }).click()
    expect((await saving).ok()).toBe(true)
    expect((await saving).request().postDataJSON()).toMatchObject({
      reservationId: id,
      recurrencetype: isOneDate ? RECURRENCE_TYPES.OCCURRENCE : RECURRENCE_TYPES.NONE,
      locations: [to],
      startDate: toWire(start + 4 * HOUR),
      notes: 'Bring the figures',
      requiredAttendees: [7],
    })
  })
