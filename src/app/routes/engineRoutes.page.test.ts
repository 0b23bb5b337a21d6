/*
 * Runs the engine's routes in a real router, mounted under the week view, to check where the
 * redirects end and what a chat route hands to its views.
 */
import { expect, test } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { engineRoutes } from './engineRoutes'

const page = { render: () => null }

/**
 * A new router per case, with its history in memory, so that the browser's address stays
 * untouched.
 */
function mounted() {
  const router = createRouter({
    history: createMemoryHistory(),
    routes: engineRoutes('authenticated.week-view.chat', '/week-view/chat', {
      name: 'authenticated.week-view',
      page,
    }),
  })
  return router
}

test.each([
  ['/week-view/chat', '/week-view/chat/home-page'],
  ['/week-view/chat/bot/desk?isPinned=true', '/week-view/chat/bot/desk/new?isPinned=true'],
  ['/week-view/chat/bot/desk/42', '/week-view/chat/bot/desk/42'],
])('%s leads to %s', async (path, end) => {
  const router = mounted()
  await router.push(path)
  expect(router.currentRoute.value.fullPath).toBe(end)
})

test.each([
  ['new', null],
  ['42', '42'],
])(
  'the instance “%s” is %j to the chat, with the same page under it',
  async (instance, expected) => {
    const router = mounted()
    await router.push(`/week-view/chat/bot/desk/${instance}`)
    // The routes are flat, so the first matched record is the chat's own.
    const [chat] = router.currentRoute.value.matched
    const props = chat?.props.chat
    expect(chat?.components?.default).toBe(page)
    // If `props` weren't a function, this would be false and the comparison would fail.
    expect(typeof props === 'function' && props(router.currentRoute.value)).toEqual({
      chatId: 'desk',
      instanceId: expected,
    })
  },
)
