import { expect, test, vi } from 'vitest'
import { RouterView } from 'vue-router'
import { provideHost } from '@/core/host'
import { go } from '@/core/navigation'
import { serve, show } from '@/core/testing'
import { useToastStore } from '@/ui/toasts/toastStore'
import ActionPage from './ActionPage.vue'

const summaryPage = '/reservation-summary/7/x'
/**
 * Has a repeated parameter and an empty one: `day` arrives as a list, and `note` isn't sent.
 */
const accept = 'path=accept&_sig=s&id=7&day=1&day=2&note='

/** Opens a link, and records where the application navigates. */
async function open(query: string) {
  const places: string[] = []
  // Has to be in place before rendering, since the page follows its link right away.
  provideHost({
    app: () => ({
      ready: async () => {},
      resetPath: () => places.push('launch page'),
      openLink: (url) => places.push(url),
      reInitializeApp() {},
      logout: async () => {},
      actionUrl: null,
      hasOpened: true,
      takeActionUrl: () => null,
    }),
  })
  // The whole query is one path segment, so it is encoded. Its slashes would otherwise split the
  // path.
  await show(RouterView, {}, {}, [
    { path: '/', redirect: `/action/${encodeURIComponent(query)}` },
    { path: '/action/:params', component: ActionPage },
    { path: summaryPage, name: 'summary', component: { render: () => null } },
  ])
  return places
}

const told = () => useToastStore().toastsList.map(({ message }) => message)

/** Follows a link, and returns the toast messages and then the destination. */
async function follow(query: string) {
  const places = await open(query)
  // Toasts are read only after the application has left, when the outcome is settled.
  await vi.waitFor(() => expect(places).toHaveLength(1))
  return [...told(), ...places]
}

test('the server gets the parameters of the link as they were, without path and signature', async () => {
  const asked = serve('webapi/action/accept', { message: 'Accepted', redirect: summaryPage })
  // In the name, %25 is a percent sign, %26 an ampersand and each plus a space.
  expect(await follow(`${accept}&name=50%25+%26+more`)).toEqual(['Accepted', summaryPage])
  expect(asked[0]?.headers.get('vx3_actionsig')).toBe('s')
  expect(asked[0]?.body).toEqual({ id: '7', day: ['1', '2'], name: '50% & more' })
})

const failed = 'We couldn’t follow this link. Please open it again in a moment.'
/**
 * Used when the request may have reached the server, so it doesn't claim that nothing happened.
 */
const unknown = 'The server’s answer didn’t arrive. It may have been saved all the same.'

// A redirect without a matching route, an empty signature and an empty answer all end on the
// launch page. A 403 shows its status, whereas the text inside a 503 is kept from the user. The
// path with `..` gets the message that the link couldn't be followed.
test.for<[answer: unknown, query: string, outcome: string[]]>([
  [{ message: 'Accepted', redirect: '/nowhere' }, accept, ['Accepted', 'launch page']],
  [{}, accept, ['launch page']],
  [{}, 'path=accept&_sig=', ['launch page']],
  [403, accept, ['Status 403', 'launch page']],
  [
    Response.json({ status: 503, message: 'at line 7' }, { status: 503 }),
    accept,
    [unknown, 'launch page'],
  ],
  [() => Promise.reject(new TypeError('Failed to fetch')), accept, [unknown, 'launch page']],
  [{}, 'path=../users/delete&_sig=s', [failed, 'launch page']],
])('whatever comes of a link, nobody stays on its page #%$', async ([answer, query, outcome]) => {
  serve('webapi/action/accept', answer)
  expect(await follow(query)).toEqual(outcome)
})

test('a second link is followed at once, and the first one’s late answer leads nowhere', async () => {
  // Replaced by the promise's resolve function once the first request arrives, so the test decides
  // when that answer comes.
  let answer = (_late: object) => {}
  serve('webapi/action/accept', () => new Promise((resolve) => (answer = resolve)))
  serve('webapi/action/decline', { message: 'Declined', redirect: summaryPage })
  const places = await open(accept)
  await go(`/action/${encodeURIComponent('path=decline&_sig=s')}`)
  await vi.waitFor(() => expect(places).toEqual([summaryPage]))
  // Without a redirect this answer would normally lead to the launch page. Its message still
  // appears, but the list of places must not grow.
  answer({ message: 'Accepted' })
  await vi.waitFor(() => expect(told()).toEqual(['Declined', 'Accepted']))
  expect(places).toEqual([summaryPage])
})
