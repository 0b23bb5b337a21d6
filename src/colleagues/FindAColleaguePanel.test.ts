/*
 * Mounts the panel, or the button that opens it, in a rendered page and checks what users see,
 * what is sent and what the callbacks receive. A test first calls `serveDemo`, then `serve` to
 * replace the answers of one endpoint, then `openPanel`, since mounting already sends requests.
 * The answers passed to `serve` are used in turn, one a request, with a number standing for a
 * failing status. The array it returns grows as requests arrive, so tests compare its bodies or
 * wait for its length.
 */
import { expect, test, vi } from 'vitest'
import { defineComponent, h, Suspense, type Component } from 'vue'
import { FAC_LIST_NAMES } from '@/core/codes'
import { expectAccessible, serve, serveDemo, show, type AskedRequest } from '@/core/testing'
import { useUserStore } from '@/people/userStore'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { signInToDemo } from '@/session/sign-in/signInToDemo'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import FavouriteColleaguesButton from './FavouriteColleaguesButton.vue'
import FindAColleaguePanel from './FindAColleaguePanel.vue'

/** From nine to ten o'clock. */
function visit(...locations: number[]) {
  const [startdate, enddate] = ['2026-06-09T09:00:00Z', '2026-06-09T10:00:00Z']
  return { reservationid: '1', occurrencedate: startdate, startdate, enddate, locations }
}

/**
 * Signs in, loads users and places, and mounts the component with props that `given` can override.
 * The locators it returns are looked up at each use, so they may be made before the dialog is
 * open.
 */
async function openPanel(given: object = {}, component: Component = FindAColleaguePanel) {
  const onUpdate = vi.fn()
  // User 4 comes with reservation data, even if empty, because `useChosenColleagues` asks for the
  // whole list when that data is omitted. Extra requests would upset the tests that count or
  // compare them.
  const props = {
    ...(component === FindAColleaguePanel && { listName: FAC_LIST_NAMES.FAVORITES }),
    colleagues: { users: [4], groups: [] },
    usersReservationsData: [{ userid: 4, collabgroupids: [], reservations: [] }],
    date: new Date(2026, 5, 9, 23, 30),
    onUpdate,
    ...given,
  }
  // The component is mounted only after the awaits, so its own setup already finds the user and
  // the place names.
  const SignedIn = defineComponent({
    async setup() {
      await signInToDemo()
      await useUserStore().loadUsers()
      useLocationInfoStore().updateCache([
        { id: 7, name: 'Beacon' },
        { id: 8, name: 'Rudder' },
      ])
      return () => [h(component, props), h(ModalRoot)]
    },
  })
  // Vue renders a component with an async `setup` only inside a `Suspense`.
  const page = await show({
    render: () => h(Suspense, null, { default: () => h('div', [h(SignedIn)]) }),
  })
  const panel = page.getByRole('dialog', { name: 'Find a colleague' })
  return {
    page,
    panel,
    onUpdate,
    search: panel.getByRole('textbox'),
    confirm: panel.getByRole('button', { name: 'Confirm' }),
  }
}

test('whoever is found can be put on the list, and led to', async () => {
  await serveDemo()
  const asked = serve('findacolleague', [
    { userid: 2, collabgroupids: [], reservations: [visit(7, 8)] },
  ])
  const onHighlight = vi.fn()
  const { page, panel, search, confirm, onUpdate } = await openPanel({ onHighlight })
  // User 4 has no reservations, and nothing has been changed yet that could be confirmed.
  await expect.element(panel.getByText('Not found')).toBeVisible()
  await expect.element(confirm).toBeDisabled()

  await search.fill('Tomasz')
  await expect.element(panel.getByText('1 result for “Tomasz”').first()).toBeVisible()
  await panel.getByRole('button', { name: /^Add Tomasz/ }).click()
  await expect.element(search).toHaveValue('')
  // One reservation with two locations counts as two visits.
  await expect.element(panel.getByText('2 visits, ')).toBeVisible()
  // Only the newcomer is asked about, not the whole list.
  expect(asked.map(({ body }) => body)).toEqual([
    { userids: [2], collabgroupids: [], from: expect.any(String), to: expect.any(String) },
  ])
  await expectAccessible(page)

  // With two places visited, the user must pick one first; picking the second, 8, shows that the
  // choice is what reaches `onHighlight`.
  await panel.getByRole('button', { name: /^Show where Tomasz/ }).click()
  await page.getByRole('button', { name: 'Show Rudder on the map' }).click()
  expect(onHighlight.mock.lastCall?.[0]).toMatchObject({ locationid: 8, colleague: { userid: 2 } })
  // Confirm was not clicked, so the list has been handed over without it. User 2 stands before 4
  // because `add` puts newcomers first.
  expect(onUpdate).toHaveBeenCalledWith({ users: [2, 4], groups: [] })
})

test('the list doesn’t wait for whereabouts, and says when these can’t be had', async () => {
  await serveDemo()
  const asked = serve('findacolleague', 500, [{ userid: 2, collabgroupids: [], reservations: [] }])
  const suggested = { users: [2, 4], groups: [5] }
  const { page, panel, confirm, onUpdate } = await openPanel({ suggested })

  await panel.getByRole('button', { name: 'Add all' }).click()
  const alert = page.getByRole('dialog', { name: 'Colleagues couldn’t be looked for' })
  await alert.getByRole('button', { name: 'Try again' }).click()
  await expect.element(alert).not.toBeInTheDocument()
  // The alert goes as soon as the retry starts, when the second request may not have arrived yet.
  await vi.waitFor(() => expect(asked).toHaveLength(2))
  expect(asked[1]?.body).toEqual(asked[0]?.body)
  // There is no map to show anybody on.
  await expect.element(panel.getByRole('button', { name: /^Show where/ })).not.toBeInTheDocument()

  await confirm.click()
  expect(onUpdate).toHaveBeenCalledWith({ users: [2, 4], groups: [5] })
})

test.for([
  { answer: 'doesn’t know the group', groups: [], count: 1 },
  { answer: 'fails', groups: 500, count: 2 },
])('the badge counts $count when the server $answer, and the list keeps all', async (given) => {
  const { groups, count } = given
  await serveDemo()
  serve('collabgroups', groups, [])
  // Of these three entries the badge counts one if the answer about groups is empty, but two if it
  // fails: a group that couldn't be read still counts, one that the server doesn't know doesn't.
  const colleagues = { users: [4, 98765], groups: [5] }
  const { page, panel, search, confirm, onUpdate } = await openPanel(
    { colleagues },
    FavouriteColleaguesButton,
  )
  await page.getByRole('button', { name: `Find a colleague ${count}` }).click()
  await search.fill('Tomasz')
  await panel.getByRole('button', { name: /^Add Tomasz/ }).click()
  await confirm.click()
  // Ids left out of the badge's count must survive an edit, or saving would silently shorten the
  // list.
  expect(onUpdate).toHaveBeenCalledWith({ users: [2, 4, 98765], groups: [5] })
})

test('the way to a colleague goes on after a failure', async () => {
  await serveDemo()
  serve('findacolleague', 500, [{ userid: 2, collabgroupids: [], reservations: [visit(7)] }])
  const onHighlight = vi.fn()
  const { page, panel, search } = await openPanel({ onHighlight })
  await search.fill('Tomasz')
  // Tomasz is still a mere search result here. He has a single place to go to, so after the retry
  // `onHighlight` follows without another click.
  await panel.getByRole('button', { name: /^Show where Tomasz/ }).click()
  await page.getByRole('button', { name: 'Try again' }).click()
  await vi.waitFor(() => expect(onHighlight).toHaveBeenCalledOnce())
})

test('a page without a map tells where people are all day, and offers no way there', async () => {
  await serveDemo()
  // Local midnights of 9 and 10 June, as months count from zero. The stay fills the day exactly,
  // hence “All day” instead of times.
  const [startdate, enddate] = [9, 10].map((day) => new Date(2026, 5, day))
  const reservations = [{ ...visit(7), startdate, enddate }]
  const usersReservationsData = [{ userid: 4, collabgroupids: [], reservations }]
  const given = { open: true, usersReservationsData }
  const { panel } = await openPanel(given, FavouriteColleaguesButton)
  await expect.element(panel.getByText('Beacon, All day')).toBeVisible()
  await expect.element(panel.getByRole('button', { name: /^Show where/ })).not.toBeInTheDocument()
})

test('a search answers what is typed now, a page at a time, also when half of it fails', async () => {
  await serveDemo()
  const person = (id: number) => ({ id, name: `Person ${id}` })
  // Answers “late” after 1.5 seconds, well beyond the half-second typing pause, so that newer text
  // overtakes it. Other texts find up to 13 people, numbered from 100.
  const pageOf = ({ body }: AskedRequest) => {
    const { search, maxusers } = body as { search: string; maxusers: number }
    if (search === 'late') return new Promise((resolve) => setTimeout(resolve, 1500, [person(99)]))
    return Array.from({ length: Math.min(maxusers, 13) }, (_, index) => person(100 + index))
  }
  // In order: “late”, the first page of “per”, its second page, the failure for “design”, and its
  // retry.
  const asked = serve('GetContacts', pageOf, pageOf, pageOf, 500, pageOf)
  const { page, panel, search } = await openPanel()

  await search.fill('late')
  await vi.waitFor(() => expect(asked).toHaveLength(1))
  // Both texts fall within one pause. The timer started by “p” reads the text when it fires, so
  // only “per” is sent.
  await search.fill('p')
  await search.fill('per')
  await expect.element(panel.getByText('Person 109')).toBeVisible()
  expect(asked.map(({ body }) => (body as { search: string }).search)).toEqual(['late', 'per'])

  // The second request asks for 20 people and gets 13. Ten are known already, so three are added,
  // and 13 being fewer than 20 ends the paging.
  await panel.getByRole('button', { name: 'Load more' }).click()
  await expect.element(panel.getByText('13 results').first()).toBeVisible()
  await expect.element(panel.getByRole('button', { name: 'Load more' })).not.toBeInTheDocument()
  await expect.element(panel.getByText('Person 99')).not.toBeInTheDocument()

  await search.fill('design')
  const alert = page.getByRole('dialog', { name: 'People couldn’t be searched' })
  await expect.element(panel.getByText('Design guild')).toBeInTheDocument()
  // The retry repeats only the search for people and appends its results, so the group found
  // before stays.
  await alert.getByRole('button', { name: 'Try again' }).click()
  await expect.element(panel.getByText('Person 100')).toBeVisible()
  await expect.element(panel.getByText('Design guild')).toBeVisible()
})
