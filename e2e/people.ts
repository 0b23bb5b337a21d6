import { expect, type Page } from '@playwright/test'
import { HOUR, MINUTE, toWire } from '../demo/dates'
import { origin, signIn as signInTo } from '../demo/testClient'

/** An organisation with the demo's people and places, whose calendars nobody else fills. */
export const ownOrganisation = () => `demo-${crypto.randomUUID()}`

/** Opens the application as somebody who has signed in before. */
export async function openSignedIn(page: Page, route = '', organisation = 'demo') {
  await page.request.post('/Services/UsersWS.svc/Login', {
    data: { dbtoken: organisation, usernameOrEmail: 'employee@demo.example', password: 'demo' },
  })
  await page.addInitScript((token) => localStorage.setItem('dbtoken', token), organisation)
  // Preferences, such as the page to start with, stay within the test.
  let kept: { profile_value: string; profile_hash: string } | undefined
  await page.route('**/SaveUserProfile', (save) => {
    const { profile_value } = save.request().postDataJSON()
    kept = { profile_value, profile_hash: 'of the test' }
    return save.fulfill({ json: kept })
  })
  await page.route('**/GetUserProfile', (read) =>
    kept ? read.fulfill({ json: kept }) : read.continue(),
  )
  await page.goto(route)
}

/** Chooses a day in the agenda, also where a new week or month begins before it. */
export async function openDay(page: Page, daysAhead: number) {
  await page.getByRole('button', { name: /Show calendar/ }).click()
  await expect(page.getByRole('gridcell', { selected: true })).toBeFocused()
  for (let day = 0; day < daysAhead; day++) await page.keyboard.press('ArrowRight')
  await page.keyboard.press('Enter')
}

/** The places that a search has found. The agenda, which stays until then, has a list, too. */
export const foundPlaces = (page: Page) => page.getByRole('region', { name: 'Locations' })

/** What the server answers once it no longer knows the session. */
export const sessionEnded = {
  status: 401,
  json: { type: 'VX3.LoginRequiredException', message: 'Please sign in again.' },
}

export async function chooseOrganisation(page: Page, name = 'demo') {
  await page.getByLabel('Organisation or email').fill(name)
  await page.getByRole('button', { name: 'Continue' }).click()
}

export async function signIn(page: Page, password = 'demo', person = 'employee') {
  await page.getByLabel('Email', { exact: true }).fill(`${person}@demo.example`)
  await page.getByLabel('Password').fill(password)
  await page.getByRole('button', { name: 'Sign in', exact: true }).click()
}

/** Somebody who asks the running server without a page. */
export function person(name: 'employee' | 'scheduler', baseURL = '', organisation = 'demo') {
  const ask = (request: Request) =>
    fetch(new Request(request.url.replace(origin, new URL(baseURL).origin), request))
  return signInTo({ fetch: ask }, name, organisation)
}

/** Books a desk for an hour from now, which is also free after that, and answers its code. */
export async function bookDesk(
  client: Awaited<ReturnType<typeof person>>,
  subject: string,
  more: object = {},
) {
  const { body } = await client.get('webapi/reporting/getdata/locationfieldsettingandrestype')
  const desks = body
    .records('view')
    .filter((place) => /^\d\.\d+$/.test(place.text('n')))
    .map((place) => place.number('id'))
  const start = Math.floor(Date.now() / MINUTE) * MINUTE
  const times = await client.post('Services/ReservationsWS.svc/GetReservationTimesByLocationIds', {
    locationIds: desks,
    startDate: toWire(start),
    endDate: toWire(start + 2 * HOUR),
    timezone: 'UTC',
  })
  const taken = times.body.items().map((entry) => entry.number('locationid'))
  for (const desk of desks.filter((id) => !taken.includes(id))) {
    const { status } = await client.post('Services/ReservationsWS.svc/Save6', {
      subject,
      locations: [desk],
      hosts: [client.id],
      startDate: toWire(start),
      endDate: toWire(start + HOUR),
      timezone: 'UTC',
      ...more,
    })
    if (status === 200) return `fennoro://demo/L/${desk}`
  }
  throw new Error('No desk is free')
}
