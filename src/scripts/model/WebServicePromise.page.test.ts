/*
 * Checks to which addresses WebServicePromise sends the session's login token, and that a token
 * supplied by the caller is dropped. Each case sends a POST and then a GET, and compares what both
 * requests carried.
 */
import { expect, test } from 'vitest'
import { HOSTDOMAIN } from '@/core/server/hostDomain'
import { serve } from '@/core/testing'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { WebServicePromise } from './WebServicePromise'

const given = {
  data: { a: 1, token: 'stolen' },
  headers: { auth_token: 'stolen', Auth_Token: 'stolen' },
}

// An empty token means that none is sent. Browsers read '/\' like '//', so both lead to another
// host, and the last two hosts contain booking.example.com without being a subdomain of it.
test.each<[string, string | null, string]>([
  ['/Services/X.svc/Read', null, 'mine'],
  ['Services/X.svc/Read', 'https://acme.example.org', 'mine'],
  ['https://acme.example.org/Read', 'https://acme.example.org', 'mine'],
  ['https://a.booking.example.com:8443/Read', null, 'mine'],
  ['//other.host/Read', null, ''],
  ['/\\other.host/Read', null, ''],
  ['https://other.host/Read', null, ''],
  ['https://booking.example.com.other.host/Read', null, ''],
  ['https://notbooking.example.com/Read', null, ''],
])('%s asked of %s carries the token “%s”', async (url, server, token) => {
  const requests = serve('Read', { done: true })
  useAuthkitStore().authData = { logintoken: 'mine' }
  HOSTDOMAIN.value = server

  expect(await WebServicePromise({ url, ...given })).toEqual({ done: true })
  await WebServicePromise({ url, ...given, type: 'GET' })
  const [post, get] = requests
  expect(post?.body).toEqual(token ? { a: 1, token } : { a: 1 })
  // A GET has no body, so its token travels in the header alone.
  expect(get).toMatchObject({ method: 'GET', body: '' })
  expect(requests.map(({ headers }) => headers.get('auth_token') ?? '')).toEqual([token, token])
})
