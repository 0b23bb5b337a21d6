import { afterEach, beforeEach, expect, test } from 'vitest'
import { defineComponent, h } from 'vue'
import { RouterLink, RouterView } from 'vue-router'
import { serve, show } from '@/core/testing'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { useFeatureFlagsStore } from '@/session/featureFlagsStore'
import { openUsageStores, resultOf } from '@/session/usageStorage'
import { useUsageTracking } from './useUsageTracking'

const page = { render: () => null }
const layout = defineComponent(() => {
  useUsageTracking()
  return () => h(RouterView)
})
const routes = [
  {
    path: '/',
    component: layout,
    children: [
      { path: '', name: 'authenticated.agenda', component: page },
      { path: 'book', name: 'authenticated.book', component: page },
      { path: 'refused', name: 'authenticated.scan', component: page, beforeEnter: () => false },
    ],
  },
  { path: '/auth', name: 'pre-login', component: page },
]
const links = ['/refused', '/book', '/auth', '/']

// Also before each test, since other test files may have left usage data.
beforeEach(forgetUsage)
afterEach(forgetUsage)

async function forgetUsage() {
  await resultOf(indexedDB.deleteDatabase('vx3_usage'))
}

/** Mounts the layout only after the flag has loaded, as the start-up does. */
async function showApplication(flag: string) {
  serve('GetFeatureFlags', { 'FF-usage-tracking': flag })
  const pages = defineComponent(() => {
    useAuthkitStore().authData = { logintoken: 'T', userid: 7, dbtoken: 'demo' }
    const flags = useFeatureFlagsStore()
    void flags.load()
    return () => [
      ...links.map((to) => h(RouterLink, { to }, () => `To ${to}`)),
      flags.flags['FF-usage-tracking'] ? h(RouterView) : null,
    ]
  })
  return show(pages, {}, {}, routes)
}

async function counted() {
  const { sessions, events } = await openUsageStores()
  const [all, visits] = await Promise.all([resultOf(sessions.getAll()), resultOf(events.getAll())])
  const sessionOf = (id: string) =>
    all.toSorted((a, b) => (a.st < b.st ? -1 : 1)).findIndex((session) => session.id === id)
  return {
    open: all.filter(({ done }) => !done).length,
    visits: visits.map(({ s, r }) => `${sessionOf(s)} ${r}`),
  }
}

test('pages that open are counted until somebody leaves the signed-in ones, and again on return', async () => {
  const application = await showApplication('enabled')
  for (const to of links)
    await application.getByRole('link', { name: `To ${to}`, exact: true }).click()
  await expect.poll(counted, { timeout: 5000 }).toEqual({
    open: 1,
    visits: ['0 authenticated.agenda', '0 authenticated.book', '1 authenticated.agenda'],
  })
  await application.getByRole('link', { name: 'To /auth' }).click()
  await expect.poll(counted, { timeout: 5000 }).toMatchObject({ open: 0 })
})

test('whoever signs out at once is counted as who they were', async () => {
  const application = await showApplication('enabled')
  await application.getByRole('link', { name: 'To /book' }).click()
  useAuthkitStore().authData = {}
  await application.getByRole('link', { name: 'To /auth' }).click()
  const whoCame = async () => {
    const sessions = await resultOf((await openUsageStores()).sessions.getAll())
    return sessions.map(({ u, done }) => ({ u, done }))
  }
  await expect.poll(whoCame).toEqual([{ u: 7, done: 1 }])
})

test('nothing is counted for an organisation that doesn’t ask for it', async () => {
  const application = await showApplication('disabled')
  await application.getByRole('link', { name: 'To /book' }).click()
  await new Promise((resolve) => setTimeout(resolve, 1500))
  expect(await counted()).toEqual({ open: 0, visits: [] })
})
