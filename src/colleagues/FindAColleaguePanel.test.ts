import { expect, test, vi } from 'vitest'
import { defineComponent, h, Suspense } from 'vue'
import { expectAccessible, serve, serveDemo, show } from '@/core/testing'
import { useUserStore } from '@/people/userStore'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { signInToDemo } from '@/session/signInToDemo'
import ModalRoot from '@/ui/panels/ModalRoot.vue'
import FindAColleaguePanel from './FindAColleaguePanel.vue'

/** Of the second colleague, from nine o'clock. */
function visit(...locations: number[]) {
  const [startdate, enddate] = ['2026-06-09T09:00:00Z', '2026-06-09T10:00:00Z']
  return { reservationid: '1', occurrencedate: startdate, startdate, enddate, locations }
}

test('people are found with where they are, kept once confirmed, and led to', async () => {
  await serveDemo()
  serve('findacolleague', [{ userid: 2, collabgroupids: [], reservations: [visit(7, 8)] }])
  const onHighlight = vi.fn()
  const onUpdate = vi.fn()
  const props = {
    colleagues: { users: [4], groups: [] },
    usersReservationsData: [{ userid: 4, collabgroupids: [], reservations: [] }],
    date: new Date(2026, 5, 9),
    onHighlight,
    onUpdate,
  }
  const SignedIn = defineComponent({
    async setup() {
      await signInToDemo()
      await useUserStore().loadUsers()
      useLocationInfoStore().updateCache([
        { id: 7, name: 'Beacon' },
        { id: 8, name: 'Rudder' },
      ])
      return () => [h(FindAColleaguePanel, props), h(ModalRoot)]
    },
  })
  const page = await show({
    render: () => h(Suspense, null, { default: () => h('div', [h(SignedIn)]) }),
  })
  const panel = page.getByRole('dialog', { name: 'Find a colleague' })
  await expect.element(panel.getByText('Not found')).toBeVisible()
  const confirm = panel.getByRole('button', { name: 'Confirm' })
  await expect.element(confirm).toBeDisabled()

  const search = panel.getByRole('textbox')
  await search.fill('Tomasz')
  await expect.element(panel.getByText('2 visits, ')).toBeVisible()
  await panel.getByRole('button', { name: /^Add Tomasz/ }).click()
  await expectAccessible(page)

  await panel.getByRole('button', { name: /^Show where Tomasz/ }).click()
  await page.getByRole('button', { name: 'Show Rudder on the map' }).click()
  expect(onHighlight.mock.lastCall?.[0]).toMatchObject({ locationid: 8, colleague: { userid: 2 } })

  await search.fill('')
  await confirm.click()
  expect(onUpdate).toHaveBeenCalledWith({ users: [2, 4], groups: [] })
})
