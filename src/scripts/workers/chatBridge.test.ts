import { beforeEach, expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { chatBridge } from './chatBridge'

beforeEach(() => {
  vi.spyOn(console, 'warn').mockReturnValue()
})

const component = { render: () => null }
const working = new AbortController().signal

/** A router at `path`, a bridge on it, and a spy for the bridge's `onLaunch`. */
async function openAt(path: string) {
  const pages = ['agenda', 'week-view', 'settings']
  const router = createRouter({
    history: createMemoryHistory(),
    routes: pages.flatMap((page) => [
      { path: `/${page}`, name: `authenticated.${page}`, component },
      { path: `/${page}/bot/:chat_id`, name: `authenticated.${page}.chat.chat`, component },
      {
        path: `/${page}/bot/:chat_id/:instance_id`,
        name: `authenticated.${page}.chat.chat.instance`,
        component,
      },
    ]),
  })
  await router.push(path)
  const onLaunch = vi.fn<() => void>()
  return { router, onLaunch, bridge: chatBridge(router, onLaunch) }
}

function launched(instanceId: string) {
  const message = 'Transitioning to chat route'
  return { value: { message, status: 'completed', instanceId } }
}

test('a chat opens over the page that one is on', async () => {
  const { router, bridge, onLaunch } = await openAt('/week-view?day=2')
  expect(await bridge.requestLaunchPromise(working, 'desk', '12')).toEqual(launched('12'))
  expect(router.currentRoute.value.fullPath).toBe('/week-view/bot/desk/12?day=2')
  expect(onLaunch).toHaveBeenCalledOnce()
})

test('a new chat has opened once the server has given it a number', async () => {
  const { router, bridge, onLaunch } = await openAt('/agenda')
  const answer = bridge.requestLaunchPromise(working, 'desk')
  await vi.waitFor(() => expect(router.currentRoute.value.path).toBe('/agenda/bot/desk'))
  await router.replace('/agenda/bot/desk/new')
  expect(onLaunch).not.toHaveBeenCalled()
  await router.replace('/agenda/bot/desk/31')
  expect(await answer).toEqual(launched('31'))
  expect(onLaunch).toHaveBeenCalledOnce()
})

test('nobody waits for the chat of a script that has ended', async () => {
  const { bridge, onLaunch } = await openAt('/agenda')
  const script = new AbortController()
  const answer = bridge.requestLaunchPromise(script.signal, 'desk')
  script.abort()
  expect(await answer).toEqual({ error: { code: 0 } })
  expect(onLaunch).not.toHaveBeenCalled()
})

test.for([
  { name: 'without a chat', path: '/agenda', chat: '', code: 3 },
  { name: 'on other pages', path: '/settings', chat: 'desk', code: 1 },
  { name: 'in a chat', path: '/agenda/bot/desk/31', chat: 'desk', code: 2 },
])('no chat opens $name', async ({ path, chat, code }) => {
  const { router, bridge } = await openAt(path)
  const answer = await bridge.requestLaunchPromise(working, chat)
  expect(answer).toMatchObject({ error: { code } })
  expect(router.currentRoute.value.path).toBe(path)
})

test('a page that refuses to be left keeps the chat away', async () => {
  const { router, bridge, onLaunch } = await openAt('/agenda')
  router.beforeEach(() => false)
  expect(await bridge.requestLaunchPromise(working, 'desk')).toEqual({ error: { code: 0 } })
  expect(onLaunch).not.toHaveBeenCalled()
})

test.for([
  { from: '/settings', to: '/agenda/bot/desk/12' },
  { from: '/week-view/bot/room/31', to: '/week-view/bot/desk/12' },
])('a script that was refused on $from can insist', async ({ from, to }) => {
  const { router, bridge } = await openAt(from)
  const refusal = await bridge.requestLaunchPromise(working, 'desk')
  const force = 'error' in refusal ? refusal.error.force : undefined
  const stranger = await openAt(from)
  for (const wrong of [undefined, String(Date.now())]) {
    const answer = await bridge.forceLaunchPromise(working, 'desk', '12', wrong)
    expect(answer).toEqual({ error: { code: 0 } })
  }
  expect(await stranger.bridge.forceLaunchPromise(working, 'desk', '12', force)).toEqual({
    error: { code: 0 },
  })
  expect(await bridge.forceLaunchPromise(working, 'desk', '12', force)).toEqual(launched('12'))
  expect(router.currentRoute.value.path).toBe(to)
})

test('a new chat that was forced open has two seconds to begin', async () => {
  const { bridge, onLaunch } = await openAt('/settings')
  const refusal = await bridge.requestLaunchPromise(working, 'desk')
  const force = 'error' in refusal ? refusal.error.force : undefined
  const start = performance.now()
  expect(await bridge.forceLaunchPromise(working, 'desk', '', force)).toEqual({
    error: { code: 0 },
  })
  expect(performance.now() - start).toBeGreaterThan(1900)
  expect(onLaunch).not.toHaveBeenCalled()
})
