/*
 * Checks which chat links ChatHooks offers for a trigger or a booking form, and where they lead.
 * showOn renders it on a route named after a page; the tests then either pass the chats in as
 * chatHooksData or let the component request them from the served endpoint.
 */
import { expect, test, vi } from 'vitest'
import { expectAccessible, serve, show } from '@/core/testing'
import ChatHooks from './ChatHooks.vue'

const component = { render: () => null }
/**
 * Chats are matched by trigger or by form: the trigger 'plus-menu' picks the first two, form 7
 * only the second, and trigger 'x' with form 9 none.
 */
const answer = {
  chats: [
    { chatid: 'find-a-desk', triggers: ['plus-menu'], forms: [] },
    { chatid: 'find-a-room', triggers: ['plus-menu'], forms: [7] },
    { chatid: 'elsewhere', triggers: ['other-menu'], forms: [8] },
  ],
}
const pages = ['agenda', 'book', 'week-view', 'live-view', 'scheduler', 'settings']

/** Renders `ChatHooks` on the given page's route. */
function showOn(page: string, props: Record<string, unknown>) {
  // The start route bears the page's name, so the component finds itself on that page. The chat
  // routes must exist too, or the links could not resolve to an address.
  return show(ChatHooks, props, {}, [
    { path: '/', name: `authenticated.${page}`, component },
    ...pages.map((name) => ({
      path: `/${name}/bot/:chat_id`,
      name: `authenticated.${name}.chat.chat`,
      component,
    })),
  ])
}

test.for([
  {
    name: 'the plus menu',
    props: { trigger: 'plus-menu' },
    texts: ['Find me a desk', 'Find a room for us'],
  },
  { name: 'one booking form', props: { formId: 7 }, texts: ['Find a room for us'] },
  { name: 'other places', props: { trigger: 'x', formId: 9 }, texts: [] },
])('chats are offered in $name', async ({ props, texts }) => {
  const requests = serve('webapi/chat/hooks', answer)
  const shown = await showOn('agenda', { ...props, chatHooksData: answer })
  expect(
    shown
      .getByRole('link')
      .elements()
      .map((link) => link.textContent?.trim()),
  ).toEqual(texts)
  // The chats came in as a prop, so the endpoint must stay unasked.
  expect(requests).toHaveLength(0)
  await expectAccessible(shown)
})

test('the chats are read when the caller has not done so; a failure shows nothing', async () => {
  // The first request gets the chats and the second a 500, so the order of the two renderings
  // matters.
  serve('webapi/chat/hooks', answer, 500)
  const shown = await showOn('agenda', { trigger: 'plus-menu', class: 'row' })
  await expect.element(shown.getByRole('status')).toHaveClass('row')
  await expect.element(shown.getByRole('link', { name: 'Find me a desk' })).toBeVisible()

  const failed = await showOn('agenda', { trigger: 'plus-menu' })
  await expect.element(failed.getByRole('status')).toBeVisible()
  await expect.poll(() => failed.element().textContent).toBe('')
})

// The settings page has a chat route here as well, so its link to the agenda is the component's
// own choice and not the result of a missing route.
test.for([
  { page: 'book', address: '/book/bot/find-a-desk' },
  { page: 'week-view', address: '/week-view/bot/find-a-desk' },
  { page: 'live-view', address: '/live-view/bot/find-a-desk' },
  { page: 'scheduler', address: '/scheduler/bot/find-a-desk?isPinned=true' },
  { page: 'settings', address: '/agenda/bot/find-a-desk' },
])('a chat opened on $page stays there if it can', async ({ page, address }) => {
  const onOpenChats = vi.fn()
  const shown = await showOn(page, { trigger: 'plus-menu', chatHooksData: answer, onOpenChats })
  const link = shown.getByRole('link', { name: 'Find me a desk' })
  await expect.element(link).toHaveAttribute('href', address)
  await link.click()
  expect(onOpenChats).toHaveBeenCalledOnce()
})
