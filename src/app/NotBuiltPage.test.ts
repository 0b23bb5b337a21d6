/*
 * Checks first that `serve` gives its answers in turn, whatever the case of the path, and records
 * what was sent; then that the page shows its main landmark.
 */
import { expect, test } from 'vitest'
import { serve, show } from '@/core/testing'
import NotBuiltPage from './NotBuiltPage.vue'

test('says so', async () => {
  const asked = serve('x/y', { a: 1 }, 500)
  expect(await (await fetch('/X/y', { method: 'POST', body: '{"b":1}' })).json()).toEqual({ a: 1 })
  // The second request gets the second answer, 500.
  expect((await fetch('/X/y')).status).toBe(500)
  expect(asked[0].body).toEqual({ b: 1 })
  const page = { render: () => null }
  const agenda = { path: '/', name: 'authenticated.agenda', component: page }
  const elsewhere = { path: '/week-view', name: 'authenticated.week-view', component: page }
  const shown = await show(NotBuiltPage, {}, {}, [agenda, elsewhere])
  await expect.element(shown.getByRole('main')).toBeVisible()
})
