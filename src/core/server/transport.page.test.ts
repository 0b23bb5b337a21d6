import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { getUserProfile } from '../endpoints/preferences'
import { listenMobilePullData } from '../endpoints/pulls'
import { approveReservation } from '../endpoints/reservationChanges'
import { loginPreload, logout } from '../endpoints/signIn'
import { host, provideHost, type SessionKeeper } from '../host'
import { serve } from '../testing'
import { HOSTDOMAIN, setDbToken } from './hostDomain'
import { delegateAuthHeader, NoAnswerError, postOptions } from './transport'

const signedOut = host()
const loginRequired = vi.fn()
let users: { primaryUserId?: number; targetUserId?: number }

beforeEach(() => {
  const session: SessionKeeper = {
    ...signedOut.authkit(),
    token: 'secret',
    groupids: [10, 9, 1],
    dbtoken: 'acme',
    language: 'en',
    timezone: 'GMT',
    loginRequired,
  }
  users = { primaryUserId: 7, targetUserId: 7 }
  provideHost({ authkit: () => session, user: () => users })
})

afterEach(() => {
  provideHost(signedOut)
  vi.clearAllMocks()
})

function refuse(status: number, body: string) {
  return new Response(body, { status })
}

test('an entry domain leads to its server, which all requests then go to', async () => {
  const asked = serve('LoginPreLoaded', { Token: 'acme' })

  await loginPreload('acme')
  expect(setDbToken('')).toBeUndefined()
  expect(HOSTDOMAIN.value).toBeNull()

  expect(setDbToken('http://Acme.Example.com/path')).toBe('acme.example.com')
  expect(localStorage.getItem('dbtoken')).toBe('acme.example.com')
  await loginPreload('acme')

  expect(asked.map(({ url }) => url)).toEqual([
    `${location.origin}/Services/SettingsWS.svc/LoginPreLoaded`,
    'https://acme.example.com/Services/SettingsWS.svc/LoginPreLoaded',
  ])
})

test.each([
  [
    'the error object of the server',
    '{"type":"Conflict","keyMap":"a.b"}',
    { type: 'Conflict', keyMap: 'a.b', status: 502 },
  ],
  ['the server’s plain words', 'Closed today', { message: 'Closed today', status: 502 }],
  ['the status alone', '', { status: 502 }],
])('a refusal rejects with %s', async (_, body, error) => {
  serve('Logout2', refuse(502, body))
  await expect(logout('secret')).rejects.toEqual(error)
  expect(loginRequired).not.toHaveBeenCalled()
})

test.each([200, 502])(
  'a page of a proxy is a failure and no message, also with status %i',
  async (status) => {
    serve('Logout2', refuse(status, '<h1>Please sign in to the hotel’s network</h1>'))
    const failure: unknown = await logout('secret').catch((error: unknown) => error)
    expect(failure).toBeInstanceOf(NoAnswerError)
    expect(failure).toMatchObject({ status })
  },
)

test('a change may succeed without a word, a pull needs a time', async () => {
  serve('Approve', new Response(''))
  serve('Pull', new Response(''), {})
  const occurrence = { reservationId: '1', occurrenceDate: new Date() }
  expect(await approveReservation(occurrence)).toBeUndefined()
  for (const _ of [1, 2])
    await expect(listenMobilePullData({ fromdate: '', range: 1 })).rejects.toThrow('time')
})

test('no request waits for ever; changes wait longer', async () => {
  const timeout = AbortSignal.timeout.bind(AbortSignal)
  const limits = vi
    .spyOn(AbortSignal, 'timeout')
    .mockImplementation((limit) => timeout(limit / 1000))
  const never = () => new Promise(() => {})
  serve('GetUserProfile', never)
  serve('Approve', never)
  await expect(getUserProfile()).rejects.toBeInstanceOf(Error)
  const occurrence = { reservationId: '1', occurrenceDate: new Date() }
  await expect(approveReservation(occurrence)).rejects.toBeInstanceOf(Error)
  expect(limits.mock.calls).toEqual([[30_000], [60_000]])
  limits.mockRestore()
})

test('a session that the server no longer knows is reported once', async () => {
  const error = { type: 'VX3.LoginRequiredException', message: 'Sign in' }
  serve('GetUserProfile', refuse(401, JSON.stringify(error)))
  await expect(getUserProfile()).rejects.toMatchObject(error)
  expect(loginRequired).toHaveBeenCalledOnce()
})

test('requests tell for whom they are made only while that is someone else', async () => {
  expect(delegateAuthHeader()).toEqual({ auth_token: 'secret' })
  users.targetUserId = 8
  expect(delegateAuthHeader()).toEqual({ auth_token: 'secret', 'fennoro-delegateRequest': '8' })
  expect(delegateAuthHeader()).not.toBe(delegateAuthHeader())
  const { headers } = postOptions({}, { 'fennoro-version': '1' })
  expect(headers).toMatchObject({ 'fennoro-version': '1', 'Content-Type': 'application/json' })
})
