/*
 * Tests signing in, single sign-on, delegation, preferences and language packs by sending requests
 * to a complete demo server. The helpers of the test client carry the requests, so routing,
 * session lookup and error responses are covered along with the handlers.
 */
import { beforeEach, expect, test } from 'vitest'
import { createDemoServer, type DemoServer } from '../server'
import { ask, origin, post, signIn } from '../testClient'

let server: DemoServer

// The tests sign people out, save preferences and fill the store of organisations, so each one
// starts with a new server.
beforeEach(() => {
  server = createDemoServer()
})

const login = { dbtoken: 'demo', usernameOrEmail: 'employee@demo.example', password: 'demo' }

test('a session comes back by its cookie until its person signs out', async () => {
  // Paths are case-insensitive.
  const { headers, body } = await post(server, 'services/USERSWS.svc/login', login)
  const cookie = headers.get('set-cookie') ?? ''
  expect(cookie).toContain('HttpOnly')

  // Sends no token in the body, which makes the server look for the session by its cookie.
  const validate = () => post(server, 'Services/UsersWS.svc/ValidateLoginToken', {}, { cookie })
  expect((await validate()).body.number('userid')).toBe(1)

  await post(server, 'Services/UsersWS.svc/Logout2', { token: body.text('logintoken') })
  // A cookie without a session counts as nobody being signed in and gives an empty answer, whereas
  // the explicit token below is refused with 401.
  expect((await validate()).answer).toBeUndefined()
  const late = await post(server, 'Services/UsersWS.svc/GetUserProfile', {
    token: body.text('logintoken'),
  })
  expect(late.status).toBe(401)
  expect(late.body.text('type')).toBe('VX3.LoginRequiredException')
})

test('a wrong password and an unknown organisation are told in plain words', async () => {
  // Differs from the right password just by its capital letter, as passwords, unlike addresses,
  // are compared exactly.
  const wrong = await post(server, 'Services/UsersWS.svc/Login', { ...login, password: 'Demo' })
  expect(wrong.body.text('message')).toContain('don’t belong together')
  const unknown = await post(server, 'Services/SettingsWS.svc/LoginPreLoaded', {
    entryDomain: 'localhost:8080',
  })
  expect(unknown.status).toBe(404)
})

test('single sign-on leads from the identity page to a login, once', async () => {
  const returnpath = `${origin}/apps/mobile/#/code/true/{oauthtoken}/{oauthurl}/{oauthcode}/{oauthid}/`
  const begin = (path: string) =>
    post(server, 'Services/OAuthWS.svc/MsSsoLoginUrl', { token: 'sso', returnpath: path })
  // This address also begins with the origin, so it is refused just because the server's check
  // includes the slash after it.
  const elsewhere = returnpath.replace(origin, `${origin}.example.org`)
  expect((await begin(elsewhere)).status).toBe(403)

  const page = String((await begin(returnpath)).answer).replace(`${origin}/`, '')
  const chosen = await ask(server, page, {
    method: 'POST',
    body: new URLSearchParams({ person: '2' }),
  })
  const next = chosen.headers.get('location')?.replace(`${origin}/`, '') ?? ''
  const target = (await ask(server, next)).headers.get('location') ?? ''
  // The values arrive percent-encoded, so the slashes inside the origin don't disturb the split.
  // The path ends in a slash, which leaves an empty fifth part that is ignored.
  const [token, url, code, id] =
    target.split('/#/code/true/')[1]?.split('/').map(decodeURIComponent) ?? []
  expect([token, url]).toEqual(['sso', origin])

  const verify = () => post(server, 'Services/OAuthWS.svc/VerifyCode', { token, code, id })
  // The first exchange deletes the sign-on, so the second finds nothing and gets 404 rather than
  // 403.
  expect((await verify()).body.number('userid')).toBe(2)
  expect((await verify()).status).toBe(404)
})

test('only delegates act for somebody else', async () => {
  const { body } = await post(server, 'Services/UsersWS.svc/Login', {
    ...login,
    usernameOrEmail: 'scheduler@demo.example',
  })
  // The header names the person acted for. The expected results need person 1, but not person 3,
  // to list the scheduler as a delegate.
  const actFor = (id: number) =>
    post(
      server,
      'webapi/users/statuschangeoptions',
      { date: new Date().toISOString(), status: 2 },
      { auth_token: body.text('logintoken'), 'fennoro-delegateRequest': String(id) },
    )
  expect((await actFor(1)).status).toBe(200)
  expect((await actFor(3)).status).toBe(403)
})

test(
  'the organisation that was used longest ago makes room for a new one',
  { timeout: 30_000 },
  async () => {
    const polling = await signIn(server, 'employee')
    const planning = await signIn(server, 'employee', 'demo-planning')
    const left = await signIn(server, 'employee', 'demo-left')
    const poll = async ({ get }: typeof left) =>
      (await get('webapi/languages/getalllanguages')).status
    // Refreshes the last use of the organisation that signed in first, which would otherwise be
    // the oldest one.
    await poll(polling)
    // As the web socket of the planning asks.
    server.deskRuns.knows(planning.token)
    // Adds 48 organisations to the three above. The store holds 50, so the last one pushes out one
    // organisation: demo-left, unused since its sign-in. Its session is closed with it, hence the
    // 401.
    for (let other = 3; other <= 50; other++)
      await post(server, 'Services/SettingsWS.svc/LoginPreLoaded', { entryDomain: `demo-${other}` })
    expect([await poll(polling), await poll(planning), await poll(left)]).toEqual([200, 200, 401])
  },
)

test('preferences that were changed elsewhere are not overwritten', async () => {
  const me = await signIn(server, 'employee')
  const { body } = await me.post('Services/UsersWS.svc/GetUserProfile')
  expect(JSON.parse(body.text('profile_value'))).toMatchObject({ r: 2, uid: 1 })
  // Both saves send the hash from the first read. It no longer fits after the first save, so the
  // second is answered with 409 and the stored value.
  const save = (profile_value: string) =>
    me.post('Services/UsersWS.svc/SaveUserProfile', {
      profile_hash: body.text('profile_hash'),
      profile_value,
    })
  expect((await save('{"mTh":"a"}')).status).toBe(200)
  const late = await save('{"mTh":"b"}')
  expect(late.status).toBe(409)
  expect(late.body.text('profile_value')).toBe('{"mTh":"a"}')
})

test('another language has English texts where its own are missing', async () => {
  const me = await signIn(server, 'employee')
  const pack = async (language: string) =>
    (await me.get(`webapi/languages/getlanguagepack?km=common&l=${language}`)).body
  const [english, arabic] = [await pack('en'), await pack('ar')]
  expect(arabic.text('languageid')).toBe('ar')
  const keys = (texts: unknown) => Object.keys(Object(texts))
  // Compares the names at the top level, including their order, which is the same because the
  // server sorts the keys. The next line makes sure that two empty packs wouldn't pass.
  expect(keys(arabic.raw('common'))).toEqual(keys(english.raw('common')))
  expect(keys(english.raw('common'))).not.toEqual([])
})
