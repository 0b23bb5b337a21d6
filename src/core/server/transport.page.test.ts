import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { getUserProfile } from '../endpoints/preferences'
import { loginPreload, logout } from '../endpoints/signIn'
import { host, provideHost, type SessionKeeper } from '../host'
import { serve } from '../testing'
import { HOSTDOMAIN, setDbToken } from './hostDomain'
import { delegateAuthHeader, postOptions } from './transport'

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
    { type: 'Conflict', keyMap: 'a.b' },
  ],
  ['a page of a proxy', '<h1>Bad gateway</h1>', { message: '<h1>Bad gateway</h1>' }],
  ['an empty body', '', {}],
])('a refusal rejects with %s', async (_, body, error) => {
  serve('Logout2', refuse(502, body))
  await expect(logout('secret')).rejects.toEqual(error)
  expect(loginRequired).not.toHaveBeenCalled()
})

test('a session that the server no longer knows is reported once', async () => {
  const error = { type: 'VX3.LoginRequiredException', message: 'Sign in' }
  serve('GetUserProfile', refuse(401, JSON.stringify(error)))
  await expect(getUserProfile()).rejects.toEqual(error)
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
