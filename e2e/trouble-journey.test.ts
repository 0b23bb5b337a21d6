/*
 * Takes one booking through three disturbances, each made by intercepting the save request: a
 * colleague gets the room first, the session ends, and an answer is lost. The test goes on with
 * the same form throughout, so what was typed has to survive each of them. A single entry on the
 * page at the end shows that the repeated saves made one reservation.
 */
import { expect, test } from '@playwright/test'
import {
  chooseOrganisation,
  openDay,
  openSignedIn,
  ownOrganisation,
  person,
  sessionEnded,
  signIn,
} from './people'

test('a taken room, a failing server and an ended session lose nothing and book nothing twice', async ({
  page,
  baseURL,
  isMobile,
}) => {
  // Many steps.
  test.slow()
  const organisation = ownOrganisation()
  const press = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).click()
  const confirm = () => press('Confirm reservation')
  const subject = page.getByLabel('Subject')
  const dialog = page.getByRole('dialog')

  await openSignedIn(page, '', organisation)
  await openDay(page, 28)
  await press(/^New/)
  await dialog.getByRole('button', { name: 'Meeting rooms' }).click()
  const places = page.getByRole('list').getByRole('article')
  await places.getByRole('button', { name: 'Lighthouse', exact: true }).click()
  if (!isMobile) await press('Select location')
  await subject.fill('Grant proposal')

  // Somebody else is quicker, with the very same room and time.
  const colleague = await person('scheduler', baseURL, organisation)
  let isQuicker = true
  // This route stays for the whole test. Playwright asks the newest matching route first, so the
  // later ones with `times: 1` each take one save, and then requests come here again.
  await page.route('**/Save6', async (save) => {
    if (isQuicker) {
      const { requiredAttendees: _, ...body } = save.request().postDataJSON()
      const taken = await colleague.post('Services/ReservationsWS.svc/Save6', {
        ...body,
        subject: 'Board',
        hosts: [colleague.id],
      })
      expect(taken.status).toBe(200)
      // Cleared once the colleague has the room, so that later saves pass through unchanged.
      isQuicker = false
    }
    await save.continue()
  })
  await confirm()
  await expect(dialog).toContainText('Lighthouse is taken')
  await dialog.getByRole('button', { name: 'Cancel' }).click()
  await expect(subject).toHaveValue('Grant proposal')
  await press('Fix')
  await press(/^Start at/)

  // The session ends. After the sign-in everything is as it was.
  await page.route('**/Save6', (save) => save.fulfill(sessionEnded), { times: 1 })
  await confirm()
  await expect(page.getByText('What you entered is kept.')).toBeVisible()
  await chooseOrganisation(page, organisation)
  await signIn(page)
  await expect(subject).toHaveValue('Grant proposal')
  await expect(page.getByRole('main')).toContainText('Lighthouse')

  // The server saves, but its answer is lost: nobody has to know.
  await page.route(
    '**/Save6',
    async (save) => {
      // The fetch lets the server handle the save; the abort then shows the page a network
      // failure.
      await save.fetch()
      await save.abort()
    },
    { times: 1 },
  )
  await confirm()
  const entry = page.getByRole('article').filter({ hasText: 'Grant proposal' })
  // A retry booked as a second reservation would make this two.
  await expect(entry).toHaveCount(1)
  await expect(entry).toContainText('Lighthouse')
})
