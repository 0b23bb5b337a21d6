/*
 * Covers deleting, reloading and searching on the contacts page, which lists six contacts in the
 * demo data. Deletions are recorded and then passed on to the demo server, left unanswered or
 * answered too late, so the tests can tell a refused deletion from one with an unknown outcome.
 * The count in the heading shows what is really left.
 */
import { expect, test } from 'vitest'
import { expectAccessible, serve, serveDemo } from '@/core/testing'
import { loseFirstAnswer, pass, showSettingsPage } from '../testSettingsPage'
import ContactsPage from './ContactsPage.vue'

const DELETE = 'UsersWS.svc/Delete'

test('of several contacts only those stay selected that couldn’t be deleted', async () => {
  const demo = await serveDemo()
  // Requests still reach the demo server, which does the deleting and refuses where it has to;
  // `deleted` merely records them.
  const deleted = serve(DELETE, (asked: never) => pass(demo, asked))
  const page = await showSettingsPage(ContactsPage)
  await expect.element(page.getByText('All contacts (6)')).toBeVisible()
  await page.getByRole('button', { name: 'Select' }).click()
  await expect.element(page.getByText('Select a contact')).toBeVisible()
  for (const name of ['Greta Holm', 'Idris Bakkali', 'Signe Malmqvist'])
    await page.getByRole('checkbox', { name }).click()
  await expectAccessible(page)
  await page.getByRole('button', { name: 'Delete 3 contacts' }).click()

  const alert = page.getByRole('dialog', { name: 'That couldn’t be deleted' })
  await expect.element(alert).toHaveTextContent('Idris Bakkali still has a visitor’s card')
  // Two of the three deletions went through: 6 - 2 = 4.
  await expect.element(page.getByText('All contacts (4)')).toBeInTheDocument()
  await alert.getByRole('button', { name: 'Try again' }).click()
  await expect.poll(() => deleted.length).toBe(4)
  // The first three requests are the three contacts in order, with Idris second. The fourth is the
  // retry and has to equal the second, so those already deleted aren't sent again.
  expect(deleted[3]?.body).toEqual(deleted[1]?.body)

  // Cancelling ends selection mode.
  await alert.getByRole('button', { name: 'Cancel' }).click()
  await expect.element(page.getByRole('button', { name: 'Select' })).toBeVisible()
  await expect.element(page.getByText('Idris Bakkali')).toBeVisible()
})

test('a contact is gone when only the answer to its deletion got lost', async () => {
  await loseFirstAnswer(DELETE)
  const page = await showSettingsPage(ContactsPage)
  await page.getByRole('button', { name: 'Options' }).first().click()
  await page.getByRole('button', { name: 'Delete contact' }).click()
  await expect.element(page.getByText('All contacts (5)')).toBeVisible()
  // No error appears although the answer was lost, because the contact turns out to be gone.
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  // Focus moves to the next contact.
  await expect.element(page.getByRole('button', { name: 'Options' }).first()).toHaveFocus()
})

test('a deletion without an answer is not known, and is looked up before it is sent again', async () => {
  const demo = await serveDemo()
  // The demo server isn't asked here, so the contact still exists when the page looks it up.
  const deleted = serve(DELETE, new Response(null, { status: 504 }))
  const page = await showSettingsPage(ContactsPage)
  await page.getByRole('button', { name: 'Options' }).first().click()
  await page.getByRole('button', { name: 'Delete contact' }).click()
  await expect.element(page.getByText('It may have been deleted all the same.')).toBeVisible()
  // The deletion takes effect between the failure and the retry.
  await pass(demo, deleted[0])
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect.element(page.getByText('All contacts (5)')).toBeVisible()
  // The retry sees that the contact is gone and sends no second deletion.
  expect(deleted).toHaveLength(1)
})

test('contacts that don’t load can be asked for again, and found in any letter case', async () => {
  await serveDemo()
  const contact = (id: number, name: string) => ({ id, name })
  // The first load fails, the second brings three people. Id 1 is the user, who isn't counted,
  // hence 2 contacts.
  serve('GetFullManagedUsers', 500, [contact(1, 'Me'), contact(8, 'Lab team'), contact(9, 'Ada')])
  const page = await showSettingsPage(ContactsPage)
  await page.getByRole('alert').getByRole('button').click()
  await expect.element(page.getByText('All contacts (2)')).toBeVisible()
  await page.getByRole('textbox').fill('LAB')
  await expect.element(page.getByText('Ada')).not.toBeInTheDocument()
  await expect.element(page.getByText('Lab team')).toBeVisible()
})
