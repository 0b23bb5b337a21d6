/*
 * Drives the contact form in a browser against the demo server, with chosen endpoints answering
 * badly, late or not at all. `serve` hands back the list of requests it received, and the tests
 * count these to show that one contact stays one contact through retries, lost answers and
 * reloads. The later tests open existing contacts and compare what is sent to `SaveUserSettings`.
 */
import { expect, test } from 'vitest'
import { serve, serveDemo } from '@/core/testing'
import {
  choosePicture,
  leaveByReload,
  loseFirstAnswer,
  pass,
  showSettingsPage,
} from '../testSettingsPage'
import ContactEditPage from './ContactEditPage.vue'

test('a contact is made once, however often its picture fails', async () => {
  await serveDemo()
  const made = serve('UsersWS.svc/Save6', { id: 77, name: 'Ada' })
  // The first upload fails and the second succeeds, so creating the contact stops after the
  // contact itself has been made.
  const pictures = serve('SaveProfilePicture', 500, {})
  const page = await showSettingsPage(ContactEditPage)
  await page.getByLabelText('Name').fill('Ada')
  await page.getByRole('button', { name: 'Edit' }).click()
  await choosePicture(page)
  await expect.element(page.getByRole('button', { name: 'Remove' })).toBeVisible()
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).last().click()
  // The picture dialog has to be gone before the form's own button is used.
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  await page.getByRole('button', { name: 'Create contact' }).click()
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect.poll(() => pictures.length).toBe(2)
  // The retry sends the picture for id 77, which the first save returned, so it needs no second
  // `Save6`.
  expect(pictures[1]?.body).toMatchObject({ userid: 77 })
  expect(made).toHaveLength(1)
})

test('a contact whose answer got lost is found again, not made twice', async () => {
  const made = await loseFirstAnswer('UsersWS.svc/Save6')
  // The contact that is found again gets its data through this endpoint, so one request here shows
  // that the page went on with it.
  const changed = serve('SaveUserSettings', { id: 1 })
  const page = await showSettingsPage(ContactEditPage)
  await page.getByLabelText('Name').fill('Ada Lovelace')
  await page.getByRole('button', { name: 'Create contact' }).click()
  await expect.poll(() => changed.length).toBe(1)
  expect(made).toHaveLength(1)
})

test('a reload before the answer makes no second contact, also while the server is still at it', async () => {
  const demo = await serveDemo()
  // A promise that never settles keeps the request open, so the reload comes before any answer.
  const made = serve('UsersWS.svc/Save6', () => new Promise(() => {}))
  const changed = serve('SaveUserSettings', { id: 1 })
  const before = await showSettingsPage(ContactEditPage)
  await before.getByLabelText('Name').fill('Ada Lovelace')
  await before.getByRole('button', { name: 'Create contact' }).click()
  await expect.poll(() => made.length).toBe(1)
  leaveByReload(before)

  const after = await showSettingsPage(ContactEditPage)
  // Nothing is typed after the reload; the page has to go on with what was entered before it.
  await after.getByRole('button', { name: 'Create contact' }).click()
  // The demo server hasn't carried out the first request yet, so looking for the contact finds
  // nothing and the outcome stays open.
  await expect.element(after.getByText('It may have been saved all the same.')).toBeVisible()
  // Now the held request reaches the demo server. The contact exists from here on, and the retry
  // has to find this very id.
  const { id } = await (await pass(demo, made[0])).json()
  await after.getByRole('button', { name: 'Try again' }).click()
  await expect.poll(() => changed[0]?.body).toMatchObject({ userId: id })
  expect(made).toHaveLength(1)
})

test('a new organisation whose answer got lost is found again, and the contact belongs to it', async () => {
  const organisations = await loseFirstAnswer('saveorganisation')
  const contacts = serve('UsersWS.svc/Save6', { id: 77, name: 'Ada' })
  const page = await showSettingsPage(ContactEditPage)
  await page.getByLabelText('Name').fill('Ada')
  await page.getByRole('button', { name: /^Organisation/ }).click()
  await page.getByRole('textbox', { name: 'Filter' }).fill('Analytical Engines')
  await page.getByRole('button', { name: 'Add “Analytical Engines”' }).click()
  await page.getByRole('button', { name: 'Create contact' }).click()
  await expect.poll(() => contacts.length).toBe(1)
  // The id is given out by the demo server, so the test asks for its presence rather than a fixed
  // value.
  expect(contacts[0]?.body).toHaveProperty('organisationid')
  expect(organisations).toHaveLength(1)
})

test('a contact that isn’t there opens no empty form', async () => {
  await serveDemo()
  const page = await showSettingsPage(ContactEditPage, { contactId: '4711' })
  await expect.element(page.getByText('This contact wasn’t found')).toBeVisible()
  await expect.element(page.getByRole('textbox')).not.toBeInTheDocument()
})

// The organisation comes in two shapes: with `Name` and its id only inside the object, or with
// `name` and a separate `organisationid`. Both have to be saved as `organisationid` 3.
test.for([
  { organisation: { id: 3, Name: 'Tidewater' } },
  { organisation: { id: 3, name: 'Tidewater' }, organisationid: 3 },
])('a contact’s organisation is shown by its name, and stays theirs: %j', async (fields) => {
  await serveDemo()
  // Answers are used in turn: first the record with id 1, then the contact.
  serve('GetFullUsersById', [{ id: 1 }], [{ id: 5, name: 'Ada', ...fields }])
  const changed = serve('SaveUserSettings', { id: 5 })
  const page = await showSettingsPage(ContactEditPage, { contactId: '5' })
  const choice = page.getByRole('button', { name: /^Organisation/ })
  await expect.element(choice).toHaveAccessibleName('Organisation Tidewater')
  await page.getByLabelText('Name').fill('Ada Lovelace')
  await page.getByRole('button', { name: 'Save contact' }).click()
  await expect.poll(() => changed[0]?.body).toMatchObject({ userId: 5, organisationid: 3 })
})

test.for(['b@ada.example', 'no address'])('the further “%s” can be removed', async (email) => {
  await serveDemo()
  const emails = [{ email: 'a@ada.example' }, { email }]
  serve('GetFullUsersById', [{ id: 1 }], [{ id: 5, name: 'Ada', email: 'a@ada.example', emails }])
  const changed = serve('SaveUserSettings', { id: 5 })
  const page = await showSettingsPage(ContactEditPage, { contactId: '5' })
  const save = page.getByRole('button', { name: 'Save contact' })
  // Nothing has been changed yet. The removal alone has to enable the button.
  await expect.element(save).toBeDisabled()
  await page.getByRole('button', { name: 'Remove' }).click()
  await save.click()
  await expect.poll(() => changed[0]?.body).toMatchObject({ userId: 5, emails: [] })
})
