import { expect, test, vi } from 'vitest'
import { HOSTDOMAIN } from '@/core/server/hostDomain'
import { serve } from '@/core/testing'
import { PROFILE_KEYS } from '@/profile/userPreferences'
import { useUserProfileStore } from '@/profile/userProfileStore'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import type { ChatBridge } from './chatBridge'
import { runWorkerScript } from './runWorkerScript'

const noChat: ChatBridge = {
  requestLaunchPromise: async () => ({ value: null }),
  forceLaunchPromise: async () => ({ value: null }),
}

function run(code: string, values = {}, signal = new AbortController().signal) {
  return runWorkerScript({ code, values, chat: noChat, signal })
}

/** The script's result, or `{ failed }` if it rejects. */
function outcome(code: string, values = {}) {
  return run(code, values).catch((error: unknown) => ({ failed: error }))
}

function signIn() {
  useAuthkitStore().authData = { logintoken: 'secret', userid: 7 }
}

test('a script gets its values as they are, and gives back what it likes', async () => {
  const awkward = { text: `"'\`\${1}\\ \u2028 */`, __proto__: null, list: [1, null] }
  expect(
    await run('fns.runtime.exec({ awkward, later: new Date(5) }) // done', { awkward }),
  ).toEqual({ awkward: { ...awkward }, later: new Date(5) })
})

test.for([
  { name: 'what it says', code: `fns.runtime.execFail({ code: 3 })`, failed: { code: 3 } },
  {
    name: 'a text that is no JSON',
    code: `postMessage({ type: 'reject', value: 'no' })`,
    failed: 'no',
  },
  {
    name: 'what it throws',
    code: `await Promise.reject({ code: 4 })`,
    failed: { message: 'That value can’t be used.', error: { code: 4 } },
  },
  { name: 'a syntax error', code: `const = 1`, failed: new Error('The script could not be read') },
  {
    name: 'an error in a later step',
    code: `setTimeout(() => nothing())`,
    failed: new Error('Uncaught ReferenceError: nothing is not defined'),
  },
])('a script fails with $name', async ({ code, failed }) => {
  expect(await outcome(code)).toEqual({ failed })
})

test('a script that falls silent is ended after a minute, but each message gives it another', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const log = vi.spyOn(console, 'log').mockReturnValue()
  const settled = vi.fn()
  const result = outcome(`setTimeout(() => postMessage({ type: 'sign of life' }), 300)`)
  result.then(settled)
  vi.advanceTimersByTime(59_000)
  await vi.waitFor(() => expect(log).toHaveBeenCalledWith('message', { type: 'sign of life' }))
  vi.advanceTimersByTime(59_000)
  await Promise.resolve()
  expect(settled).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1000)
  expect(await result).toEqual({ failed: new Error('The script has gone silent') })
})

test('a script ends with the page that wanted it', async () => {
  const page = new AbortController()
  const result = run('', {}, page.signal)
  page.abort('left')
  await expect(result).rejects.toBe('left')
})

test('a script reads the preferences and keeps its own beside those of others', async () => {
  signIn()
  serve('GetUserProfile', { profile_hash: 'a', profile_value: '{}' })
  serve('SaveUserProfile', 503)
  const { profile } = useUserProfileStore()
  await profile.setKey(PROFILE_KEYS.LAUNCH_DATA, { others: 1 })
  await profile.setKey('fDOW', 6)
  const code = `
    const { userprofile } = await require('base_helpers')
    const before = await userprofile.getValue('visits')
    await userprofile.setKey('visits', 2)
    fns.runtime.exec([
      before,
      await userprofile.getValue('visits'),
      await userprofile.getFullProfileValue('fDOW'),
      await userprofile.getFullProfileValue('unset'),
    ])`
  expect(await run(code)).toEqual([undefined, 2, 6, {}])
  expect(profile.getValue(PROFILE_KEYS.LAUNCH_DATA)).toEqual({ others: 1, visits: 2 })
})

test.for([
  {
    name: 'a post to the server',
    url: '/Services/X',
    data: { method: 'POST', body: '{}' },
    asked: { method: 'POST', body: { token: 'secret' }, token: 'secret' },
  },
  {
    name: 'a body with a token of its own',
    url: `${location.origin}/Services/X`,
    data: { method: 'POST', body: '{"token":"own"}', headers: { AUTH_TOKEN: 'own' } },
    asked: { method: 'POST', body: { token: 'own' }, token: 'own' },
  },
  {
    name: 'the external API',
    url: '/webapi/externalapi/X',
    data: { method: 'POST', body: '{}' },
    asked: { method: 'POST', body: {}, token: 'secret' },
  },
  {
    name: 'a request without any options',
    url: '/Services/X',
    data: undefined,
    asked: { method: 'POST', body: {}, token: 'secret' },
  },
  {
    name: 'a read from the server',
    url: '/webapi/X',
    data: { method: 'GET' },
    asked: { method: 'GET', body: '', token: 'secret' },
  },
  {
    name: 'another host',
    url: 'https://other.example/X',
    data: { method: 'POST', body: '{}' },
    asked: { method: 'POST', body: {}, token: null },
  },
  {
    name: 'a host that only begins like the server',
    url: '.other.example/X',
    data: { method: 'POST', body: '{}' },
    asked: { method: 'POST', body: {}, token: null },
    server: 'https://booking.example',
  },
])('the page asks for a script: $name', async ({ url, data, asked, server }) => {
  signIn()
  if (server) HOSTDOMAIN.value = server
  const requests = serve('/X', { fine: true })
  const answer = await run('fns.runtime.exec(await fns.network.request(url, data))', { url, data })
  expect(answer).toEqual({ fine: true })
  const [{ method, body, headers }] = requests
  expect({ method, body, token: headers.get('auth_token') }).toEqual(asked)
  expect(headers.get('orvanta_context')).toBe(asked.token && 'vx3_public')
  if (asked.token) expect(headers.get('content-type')).toBe('application/json')
})

test('requests under way get each their own answer; an error status is an answer too', async () => {
  signIn()
  let answerSlow = () => {}
  serve('/slow', () => new Promise((resolve) => (answerSlow = () => resolve('slow'))))
  serve('/quick', () => {
    setTimeout(answerSlow, 20)
    return Response.json('quick', { status: 500 })
  })
  serve('/text', new Response('not JSON'))
  serve('/empty', undefined)
  const code = `
    const { request, requestOptionDefaults } = fns.network
    const ask = (path) => request(path, requestOptionDefaults('POST', {})).catch((text) => ({ text }))
    fns.runtime.exec(await Promise.all(['/slow', '/quick', '/text', '/empty'].map(ask)))`
  expect(await run(code)).toEqual(['slow', 'quick', { text: 'not JSON' }, { text: '' }])
})

test('a request that fails on its way ends the script', async () => {
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('offline')))
  const code = `await fns.network.request('/X').catch(() => fns.runtime.exec('caught'))`
  expect(await outcome(code)).toEqual({ failed: new TypeError('offline') })
})

test('a chat that the page can’t open is refused, and only that one', async () => {
  const code = `
    const { chat, CHAT_REJECTION_CODES } = await require('base_helpers')
    const refused = await chat.requestLaunchPromise('a').catch((refusal) => refusal)
    fns.runtime.exec([refused.code === CHAT_REJECTION_CODES.UNKNOWN, await chat.forceLaunchPromise('a')])`
  expect(await run(code)).toEqual([true, null])
})

test('weeks begin on the day that the script names', async () => {
  const code = `
    const { addDay, firstDayOfWeek, lastDayOfWeek } = fns.date
    const wednesday = new Date(2024, 0, 10, 9, 30)
    fns.runtime.exec([
      firstDayOfWeek(wednesday, 1),
      firstDayOfWeek(wednesday, 6),
      firstDayOfWeek(wednesday, 3),
      lastDayOfWeek(wednesday, 1),
      addDay(wednesday, -10),
    ])`
  const days = [8, 6, 10, 14, 0].map((day) => new Date(2024, 0, day, 9, 30))
  expect(await run(code)).toEqual(days)
})
