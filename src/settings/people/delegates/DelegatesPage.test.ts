/*
 * Checks that changing delegates touches nothing else in the user's record. Saving sends the
 * record back, so the tests let it change between opening and saving, or lose the answer, and then
 * look at what is sent and shown. The last test adds a delegate through the search panel.
 */
import { expect, test } from 'vitest'
import { serve, serveDemo, type AskedRequest } from '@/core/testing'
import { pass, showSettingsPage } from '../testSettingsPage'
import DelegatesPage from './DelegatesPage.vue'

test('only the delegates change, whatever else was changed about the person since', async () => {
  await serveDemo()
  const opened = { id: 1, name: 'Mira', delegateTo: [2] }
  // Meanwhile the name was changed and a delegate added elsewhere.
  const now = { ...opened, name: 'Mira Oduya', delegateTo: [2, 3] }
  // In turn, these are the record as it was opened, twice the record as changed elsewhere, and the
  // record after the removal.
  serve('GetFullUsersById', [opened], [now], [now], [{ ...now, delegateTo: [3] }])
  const saved = serve('SaveUserSettings', 400, undefined)
  const page = await showSettingsPage(DelegatesPage)
  await page.getByRole('button', { name: 'Remove delegate' }).click()
  await expect.element(page.getByText('Your delegates haven’t been saved')).toBeVisible()
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect.element(page.getByText('Rosa Nyström')).toBeVisible()
  await expect.element(page.getByText('Tomasz Adeyemi')).not.toBeInTheDocument()
  // The removal is applied to the newer record: [2, 3] without 2 gives [3], and the new name
  // stays. Sending the opened record would have undone both changes.
  expect(saved[1]?.body).toMatchObject({ userId: 1, name: 'Mira Oduya', delegateTo: [3] })
})

test('a removal whose answer got lost is not known, until the record shows it', async () => {
  const demo = await serveDemo()
  const lost = new Response(null, { status: 504 })
  // The first request gets lost before it reaches the demo server. The second is carried out, but
  // its answer is lost too.
  serve('SaveUserSettings', lost, (asked: AskedRequest) => pass(demo, asked).then(() => lost))
  const page = await showSettingsPage(DelegatesPage)
  await page.getByRole('button', { name: 'Remove delegate' }).click()
  await expect.element(page.getByText('It may have been saved all the same.')).toBeVisible()
  await page.getByRole('button', { name: 'Try again' }).click()
  // The retry also ends in a 504, yet the record now lacks the delegate, so the removal counts as
  // done and no dialog stays open.
  await expect.element(page.getByText('All delegates (0)')).toBeVisible()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
})

test('people are found and become delegates, but nobody twice and never oneself', async () => {
  await serveDemo()
  const page = await showSettingsPage(DelegatesPage)
  await page.getByRole('button', { name: 'Add delegate' }).click()
  const panel = page.getByRole('dialog', { name: 'Select users' })
  // Of these four, Rosa alone may be offered: id 1 is the user, id 2 is a delegate already, and
  // the last entry has no username.
  const searches = serve('GetContacts', [
    { id: 1, name: 'Mira Oduya', username: 'mira' },
    { id: 2, name: 'Tomasz Adeyemi', username: 'tomasz' },
    { id: 3, name: 'Rosa Nyström', username: 'rosa' },
    { id: 900_001, name: 'Helena Strand' },
  ])
  await panel.getByRole('textbox').fill('o')
  // A locator that matches several elements throws, so this also shows that there is a single
  // result.
  await expect.element(panel.getByRole('listitem')).toHaveTextContent('Rosa Nyström')
  expect(searches[0]?.body).toMatchObject({ maxusers: 20, searchOnlySelectable: true })
  await panel.getByRole('button', { name: 'Add delegate' }).click()
  await panel.getByRole('button', { name: 'Done' }).click()
  await expect.element(page.getByText('All delegates (2)')).toBeVisible()
})
