/*
 * Drives the group form through loading, editing, saving and retrying. Saving runs in steps, first
 * the group, then its members, then the picture, and the tests break off at one of them to check
 * that a retry, a new attempt or a reload goes on with the same group. Requests are recorded by
 * `serve`, and some tests pass them on to the demo server to compare the members it really holds.
 * Existing groups are opened by `collabGroupIds`; without it the form makes a new one.
 */
import { expect, test } from 'vitest'
import { userEvent, type Locator } from 'vitest/browser'
import { getGroupMemberIds } from '@/core/endpoints/groups'
import { expectAccessible, serve, serveDemo, type AskedRequest } from '@/core/testing'
import {
  choosePicture,
  leaveByReload,
  loseFirstAnswer,
  pass,
  showSettingsPage,
} from '../testSettingsPage'
import CollabGroupPage from './CollabGroupPage.vue'

const GROUP = 'savecollabgrouppersonal'
const MEMBERS = 'savecollabgroupmemberspersonal'

/**
 * Member records of group 8 in the shape that the endpoint lists them.
 */
const rows = (ids: number[]) => ids.map((userid) => ({ collabgroupid: 8, userid }))

test('a group of several pages loses nobody, also of those who came meanwhile', async () => {
  await serveDemo()
  // User ids 2 to 1201.
  const ids = Array.from({ length: 1200 }, (_, index) => index + 2)
  // `rowcount` gives the size of the whole group, not of the page: 1000 rows out of 1200 tell the
  // reader to ask for more.
  const page = (from: number, to: number, all = ids) => ({
    view: rows(all.slice(from, to)),
    rowcount: all.length,
  })
  // User 5000 joins after the form was opened.
  const later = [...ids, 5000]
  // The first two pages fill the form. The other two are the members as they are read again for
  // saving, now 1201.
  serve(
    'collabgroupmemberspersonal',
    page(0, 1000),
    page(1000, 1200),
    page(0, 1000, later),
    page(1000, 1201, later),
  )
  const saved = serve(MEMBERS, {})
  const shown = await showSettingsPage(CollabGroupPage, { collabGroupIds: ['8'] })
  await expect.element(shown.getByRole('heading', { name: 'Members (1200)' })).toBeVisible()
  await shown.getByRole('button', { name: 'Edit' }).last().click()
  const panel = shown.getByRole('dialog', { name: 'Members' })
  await expect.element(panel.getByText('This group is full.')).toBeVisible()
  // Takes out the first member of the list.
  await panel.getByRole('button', { name: 'Added' }).first().click()
  await panel.getByRole('button', { name: 'Done' }).click()
  await shown.getByRole('button', { name: 'Save changes' }).click()
  await expect.poll(() => saved.length).toBe(1)
  // 1200 members, less the one taken out, plus the newcomer, make 1200 again. The number alone
  // would also fit a list without the newcomer, so the next line looks for them.
  expect(saved[0]?.body).toHaveLength(1200)
  expect(saved[0]?.body).toContainEqual({ collabgroupid: 8, userid: 5000 })
})

test('an existing group keeps a member, and the only one can be replaced', async () => {
  await serveDemo()
  serve('collabgroupmemberspersonal', { view: rows([2]), rowcount: 1 })
  const page = await showSettingsPage(CollabGroupPage, { collabGroupIds: ['8'] })
  await page.getByLabelText('Group name').fill('Neighbours')
  // Wait for the members: until they load, the only Edit button is the picture's.
  await expect.element(page.getByRole('heading', { name: 'Members (1)' })).toBeVisible()
  await page.getByRole('button', { name: 'Edit' }).last().click()
  const panel = page.getByRole('dialog', { name: 'Members' })
  await panel.getByRole('button', { name: 'Added' }).click()
  // The group has no members at this point, so saving is blocked until someone is added.
  await expect.element(page.getByRole('button', { name: 'Save changes' })).toBeDisabled()
  await expect.element(page.getByText('A group keeps at least one member')).toBeInTheDocument()
  await panel.getByRole('button', { name: 'Add' }).click()
  await panel.getByRole('button', { name: 'Done' }).click()
  await expect.element(page.getByRole('button', { name: 'Save changes' })).toBeEnabled()
  await expectAccessible(page)
})

test('Enter saves from the group’s name, but not from the search among its members', async () => {
  await serveDemo()
  const saved = serve(GROUP, { collabgroupid: 8 })
  const page = await showSettingsPage(CollabGroupPage, { collabGroupIds: ['8'] })
  const name = page.getByLabelText('Group name')
  async function pressEnter() {
    // Enter pressed while the button is disabled would prove nothing, so wait until saving is
    // possible.
    await expect.element(page.getByRole('button', { name: 'Save changes' })).toBeEnabled()
    await userEvent.keyboard('{Enter}')
  }
  // This change enables saving, so it is the focus in the search field alone that keeps the first
  // Enter from sending anything.
  await name.fill('Neighb')
  await page.getByRole('textbox', { name: 'Search members' }).fill('a')
  await pressEnter()
  await name.fill('Neighbours')
  await pressEnter()
  // The array has to match in length too: a single request with the full name means that the Enter
  // in the search sent none with “Neighb”.
  await expect
    .poll(() => saved.map(({ body }) => body))
    .toMatchObject([{ groupname: 'Neighbours' }])
})

test('a new picture alone is saved, and the members are left alone', async () => {
  await serveDemo()
  const members = serve(MEMBERS, {})
  const pictures = serve('savecollabgroupavatar', {})
  const page = await showSettingsPage(CollabGroupPage, { collabGroupIds: ['8'] })
  const save = page.getByRole('button', { name: 'Save changes' })
  await expect.element(save).toBeDisabled()
  await page.getByRole('button', { name: 'Edit' }).first().click()
  await choosePicture(page)
  await save.click()
  await expect.poll(() => pictures[0]?.body).toMatchObject({ collabgroupid: 8, collabgrouptype: 2 })
  // The members weren't changed, so their step is skipped altogether.
  expect(members).toEqual([])
})

test('trying again goes on with the step that failed, and saving anew makes no second group', async () => {
  await serveDemo()
  const groups = serve(GROUP, { collabgroupid: 40 })
  // One answer for each attempt: the first save fails, “Try again” is refused with a message, and
  // saving anew succeeds.
  const members = serve(
    MEMBERS,
    500,
    Response.json({ ErrorMessage: 'Not now' }, { status: 400 }),
    {},
  )
  const page = await showSettingsPage(CollabGroupPage)
  const create = page.getByRole('button', { name: 'Create group' })
  await expect.element(create).toBeDisabled()
  await page.getByLabelText('Group name').fill('Crew')
  await page.getByRole('button', { name: 'Add', exact: true }).click()
  const panel = page.getByRole('dialog', { name: 'Members' })
  await panel.getByRole('textbox').fill('Rosa')
  await panel.getByRole('button', { name: 'Add', exact: true }).click()
  await panel.getByRole('button', { name: 'Done' }).click()
  await create.click()
  await page.getByRole('button', { name: 'Try again' }).click()
  await expect.element(page.getByText('Not now')).toBeVisible()
  // Two attempts at the members have failed by now, but the group itself was sent once, still
  // without an id.
  expect(groups.map(({ body }) => body)).toMatchObject([{ collabgroupid: null }])
  await page.getByRole('button', { name: 'Cancel' }).click()
  await create.click()
  await expect.poll(() => members.length).toBe(3)
  // Saving anew starts with the group again, this time with the id 40 from the first answer, so it
  // changes that group instead of making another.
  expect(groups[1]?.body).toMatchObject({ collabgroupid: 40 })
  expect(members[2]?.body).toEqual([{ collabgroupid: 40, userid: 3 }])
})

test('a new group whose answer got lost is found again', async () => {
  const asked = await loseFirstAnswer(GROUP)
  const page = await showSettingsPage(CollabGroupPage)
  // There is another one of that name, which has members.
  await page.getByLabelText('Group name').fill('Lunch')
  await page.getByRole('button', { name: 'Create group' }).click()
  await expect.poll(() => asked.length).toBe(2)
  // The second request names the group that the first one made, so the other group called Lunch
  // isn't taken for it.
  expect(asked[1]?.body).toMatchObject({ collabgroupid: 10 })
})

/** Searches the member picker for one person and clicks their button. */
async function toggleMember(page: Locator, name: string, button: 'Add' | 'Added') {
  // The members' button reads “Add” in a group without members and “Edit” otherwise. It comes
  // after the picture's “Edit”, hence the last match.
  await page
    .getByRole('button', { name: /^(Add|Edit)$/ })
    .last()
    .click()
  const panel = page.getByRole('dialog', { name: 'Members' })
  await panel.getByRole('textbox').fill(name)
  // Wait until the search has narrowed the list to this one person; otherwise the button below
  // could belong to somebody else.
  await expect.element(panel.getByRole('listitem')).toHaveTextContent(name)
  await panel.getByRole('button', { name: button, exact: true }).click()
  await panel.getByRole('button', { name: 'Done' }).click()
  // An open panel would offer further buttons that the callers' next queries could match.
  await expect.element(panel).not.toBeInTheDocument()
}

test.for(['the picture is refused', 'the answer to the members is lost'])(
  'a member who was saved before %s can be taken out again',
  async (trouble) => {
    const demo = await serveDemo()
    const page = await showSettingsPage(CollabGroupPage, { collabGroupIds: ['8'] })
    await expect.element(page.getByRole('heading', { name: /^Members \(/ })).toBeVisible()
    // The members held by the demo server before any change, for comparison at the end.
    const atFirst = await getGroupMemberIds(8, 2)
    const pictures = serve(
      'savecollabgroupavatar',
      ...(trouble.includes('picture') ? [400] : []),
      {},
    )
    const forward = (asked: AskedRequest) => pass(demo, asked)
    // A plain 504 doesn't reach the demo server, so in that case the members stay unsaved until
    // the request is forwarded by hand below. In the other case they are saved at once.
    const members = serve(MEMBERS, ...(trouble.includes('lost') ? [504] : []), forward)
    const save = page.getByRole('button', { name: 'Save changes' })
    await toggleMember(page, 'Tomasz Adeyemi', 'Add')
    await page.getByRole('button', { name: 'Edit' }).first().click()
    await choosePicture(page)
    await save.click()
    await page.getByRole('button', { name: 'Cancel' }).click()
    // The server applies the request late.
    await forward(members[0])

    await toggleMember(page, 'Tomasz Adeyemi', 'Added')
    // The number depends on the case: a refused picture has been sent already, while lost members
    // stop the save before the picture. So the test counts from here.
    const sentPictures = pictures.length
    await save.click()
    // The picture goes out after the members, so one more picture request means that the members
    // have been dealt with.
    await expect.poll(() => pictures.length).toBe(sentPictures + 1)
    // Tomasz was added on the server without the form having seen a complete save. Taking him out
    // must still reach the server and leave the members as they were.
    expect(await getGroupMemberIds(8, 2)).toEqual(atFirst)
  },
)

test.for([GROUP, MEMBERS])('a reload during %s makes no second group', async (step) => {
  const demo = await serveDemo()
  const forward = (asked: AskedRequest) => pass(demo, asked)
  // The demo server carries out the request but the page never hears of it, as when a reload cuts
  // off the answer.
  const unanswered = (asked: AskedRequest) => forward(asked).then(() => new Promise(() => {}))
  // Just the first request of the chosen step stays unanswered; those after the reload go through.
  const groups = serve(GROUP, ...(step === GROUP ? [unanswered] : []), forward)
  const members = serve(MEMBERS, ...(step === MEMBERS ? [unanswered] : []), forward)
  const before = await showSettingsPage(CollabGroupPage)
  await before.getByLabelText('Group name').fill('Crew')
  await toggleMember(before, 'Rosa Nyström', 'Add')
  await before.getByRole('button', { name: 'Create group' }).click()
  // The request has to be on its way before the reload, or there would be nothing to find again.
  await expect.poll(() => (step === GROUP ? groups : members).length).toBe(1)
  leaveByReload(before)

  const after = await showSettingsPage(CollabGroupPage)
  // The button is disabled without a name, so this click works only if the page has brought back
  // what was entered.
  await after.getByRole('button', { name: 'Create group' }).click()
  // Id 10 is the group made before the reload. With it, the second request changes that group.
  await expect.poll(() => groups[1]?.body).toMatchObject({ collabgroupid: 10 })
  // Rosa, id 3, was picked before the reload and must be a member once, whichever step was cut
  // off.
  await expect.poll(() => getGroupMemberIds(10, 2)).toEqual([3])
})

test.for([
  ['an unknown group opens no form', '4711', 'This group wasn’t found'],
  ['groups that come with a membership are for reading', '6', 'Your organisation decides'],
])('%s', async ([, id, text]) => {
  await serveDemo()
  const page = await showSettingsPage(CollabGroupPage, { collabGroupIds: [id] })
  await expect.element(page.getByText(text ?? '')).toBeVisible()
  // Asked after the text has appeared, because before loading ends the buttons could be absent for
  // another reason.
  await expect.element(page.getByRole('button', { name: /Save|Edit/ })).not.toBeInTheDocument()
})
