import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { currentRouteName, go } from '@/core/navigation'
import { expectAccessible, serve } from '@/core/testing'
import { showEnginePage } from '../../testEngine'
import { useAutoBookDesksStore } from '../autoBookDesksStore'
import { fakeLine } from '../fakeLine'
import AutoBookResults from './AutoBookResults.vue'

const ENVIRONMENT = '/bookingschedule/feedback/environment'
const button = (name: string | RegExp) => page.getByRole('button', { name })

const groups = [
  { id: 1, name: 'North House', category: 1 },
  { id: 2, name: 'South House', category: 1 },
  { id: 3, name: 'First floor', category: 2, pids: [1] },
]
const settings = [
  { id: 'EndOfDay', value: '18:30:00' },
  { id: 'StartOfDay', value: '08:00:00' },
]
const locations = [
  { ...groups[0], coords: { address: '1 Quay Street' } },
  groups[1],
  { id: 11, name: 'Desk A', pids: [3, 1], settings },
  { id: 12, name: 'Desk B', pids: [3, 1] },
  { id: 13, name: 'Desk C', pids: [2] },
]

/** A complete plan of three days, at three desks in two buildings. */
async function showPlan(...groupAnswers: unknown[]) {
  fakeLine(([name]) =>
    name === 'auth'
      ? [['authenticated', true]]
      : [
          ...[11, 12, 13].map((id): [string, object] => [
            ENVIRONMENT,
            { type: 1, data: [{ d: `2026-06-${id}`, id, w: 1 }] },
          ]),
          [ENVIRONMENT, { type: 1, state: 'end' }],
        ],
  )
  const { shown } = await showEnginePage('home-page', { 'auto-book-desks': AutoBookResults })
  serve('LoadGroupsList', ...(groupAnswers.length ? groupAnswers : [groups]))
  serve('GetLocations', locations)
  await useAutoBookDesksStore().start(new Date(2026, 5, 10), new Date(2026, 5, 24))
  await go({ name: 'engine.auto-book-desks' })
  return shown
}

test('the cards name each building once, and a location’s days have its hours', async () => {
  let isDown = true
  const shown = await showPlan(() => (isDown ? 500 : groups))
  await button('Cards').click()
  const buildings = page.getByRole('group', { name: 'Buildings' })
  await expect.element(buildings.getByRole('alert')).toBeVisible()
  isDown = false
  await buildings.getByRole('button', { name: 'Try again' }).click()
  const rows = () => buildings.getByRole('listitem').elements()
  await expect
    .poll(() => rows().map((row) => row.textContent.trim()))
    .toEqual(['North House, 1 Quay Street', 'South House'])
  await expectAccessible(shown)

  await button(/^Desk A/).click()
  await expect.element(page.getByRole('dialog')).toHaveTextContent(/11.*08:00 – 18:30/)
})

test('stars light up to the chosen one, and are sent nowhere', async () => {
  const saves = serve('savepreferences', {})
  await showPlan()
  await button(/^Accept/).click()
  const lit = () => document.querySelectorAll('.is-lit').length
  const fourth = page.getByRole('radio', { name: '4 stars' })
  await expect.element(fourth).toBeVisible()
  expect(lit()).toBe(0)
  await fourth.click()
  expect(lit()).toBe(4)
  await userEvent.keyboard('{ArrowLeft}{ArrowLeft}')
  expect(lit()).toBe(2)
  await button('Back to agenda').click()
  await expect.poll(currentRouteName).toBe('authenticated.agenda')
  expect(saves).toEqual([])
})

test('neither the help nor Abort promises to take bookings back', async () => {
  await showPlan()
  const dialog = page.getByRole('dialog')
  async function expectDesksToStay() {
    await expect.element(dialog).toHaveTextContent('stay in your agenda')
    await expect.element(dialog).not.toHaveTextContent('reverted')
  }
  await button('Help').click()
  await button('Okay').click()
  await expectDesksToStay()
  await button('Okay').click()
  await button('Abort').click()
  await expectDesksToStay()
})
