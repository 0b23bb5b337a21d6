import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { host, provideHost, type SessionKeeper } from './host'
import { useInternalApiStore } from './internalApiStore'
import { serve } from './testing'

const signedOut = host()
const loginRequired = vi.fn()
const validateToken = vi.fn()

beforeEach(() => {
  const session: SessionKeeper = {
    ...signedOut.authkit(),
    token: 'secret',
    groupids: [10, 9, 1],
    dbtoken: 'acme',
    language: 'en',
    timezone: 'GMT',
    loginRequired,
    validateToken,
  }
  provideHost({ authkit: () => session })
})

afterEach(() => {
  provideHost(signedOut)
  vi.clearAllMocks()
})

function refuse(status: number, body: string) {
  return new Response(body, { status })
}

test('an entry domain leads to its server, which all requests then go to', async () => {
  const internalApi = useInternalApiStore()
  const asked = serve('LoginPreLoaded', { Token: 'acme' })

  await internalApi.loginPreload('acme')
  expect(internalApi.setDbToken('')).toBeUndefined()
  expect(internalApi.HOSTDOMAIN).toBeNull()

  expect(internalApi.setDbToken('http://Acme.Example.com/path')).toBe('acme.example.com')
  expect(localStorage.getItem('dbtoken')).toBe('acme.example.com')
  await internalApi.loginPreload('acme')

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
  await expect(useInternalApiStore().logout('secret')).rejects.toEqual(error)
  expect(loginRequired).not.toHaveBeenCalled()
})

test('a session that the server no longer knows is reported once', async () => {
  const error = { type: 'VX3.LoginRequiredException', message: 'Sign in' }
  serve('GetUserProfile', refuse(401, JSON.stringify(error)))
  await expect(useInternalApiStore().getUserProfile()).rejects.toEqual(error)
  expect(loginRequired).toHaveBeenCalledOnce()
})

test('a conflict while saving preferences is an answer, not an error', async () => {
  serve('SaveUserProfile', 409)
  const profile = { profile_hash: 'a', profile_value: '{}' }
  expect((await useInternalApiStore().saveUserProfile(profile)).status).toBe(409)
})

test('sign-in sends what was typed without the spaces around it', async () => {
  const asked = serve('UsersWS.svc/Login', {})
  const [entryDomain, email] = [' acme ', ' ann@example.com ']
  const rest = { password: ' p ', timezone: 'CET-1>CET-1', locale: 'en' }
  await useInternalApiStore().login({ entryDomain, email, ...rest })
  expect(asked[0]?.body).toEqual({
    dbtoken: 'acme',
    device: '',
    usernameOrEmail: 'ann@example.com',
    remember: true,
    ...rest,
  })
})

test('a new language forgets the tags only when a new login comes with it', async () => {
  const internalApi = useInternalApiStore()
  const tags = serve('GetAllTags', [{ tagid: '1b3287f1-cc8a-4f24-bd65-79ce46f1f710' }])
  serve('setuserlanguage', undefined, 'fresh')

  expect(await internalApi.getTags()).toMatchObject([{ icon: 'thumb-up' }])
  await internalApi.saveUserLanguage('de', 1)
  await internalApi.getTags()
  expect(tags).toHaveLength(1)

  await internalApi.saveUserLanguage('de', 1)
  await internalApi.getTags()
  expect(tags).toHaveLength(2)
  expect(validateToken).toHaveBeenCalledExactlyOnceWith('fresh')
})

test('scripts build requests that always tell the version', () => {
  const { requestOptionDefaults, addHeaderAuthToken } = useInternalApiStore()
  const { headers, body } = requestOptionDefaults(null, { 'fennoro-version': '1', own: 'x' })
  expect(headers).toMatchObject({ 'fennoro-version': '2.40.143', own: 'x' })
  expect(body).toBe('null')
  expect(addHeaderAuthToken({ auth_token: '' })).toEqual({ auth_token: '' })
  expect(addHeaderAuthToken({})).toEqual({ auth_token: 'secret' })
})

test('records asked for together come in one request, frozen', async () => {
  const asked = serve('GetLocations', [{ id: 2, name: 'Room', fields: [{ id: 7, value: 'x' }] }])
  const { getLocation } = useInternalApiStore()
  const [room, same, unknown] = await Promise.all([
    getLocation(2),
    getLocation('2'),
    getLocation(3),
  ])
  expect(asked.map(({ body }) => body)).toEqual([{ locationids: [2, 3], token: 'secret' }])
  expect(room).toMatchObject({ name: 'Room', fieldsValues: { 7: 'x' } })
  expect(same).toBe(room)
  expect(unknown).toBeNull()
  expect(Object.isFrozen(room?.fields)).toBe(true)
})

test('the end of a session empties what was kept and turns away what still waits', async () => {
  const internalApi = useInternalApiStore()
  const rules = serve('GetEnabledRules', [{ id: 4 }])
  const categories = serve('collabgroupcategories', { view: [] })
  const locations = serve('GetLocations', [])
  const readAll = async () => {
    await internalApi.getCollabGroupCategories()
    return internalApi.loadRule(4)
  }

  expect(await readAll()).toEqual({ id: 4, code: 'exec(true);' })
  const waiting = internalApi.getLocation(1)
  const refused = expect(waiting).rejects.toThrow('session')
  await Promise.resolve()
  internalApi.resetCache()
  await refused
  await readAll()

  expect(rules).toHaveLength(2)
  expect(categories).toHaveLength(1)
  expect(locations).toHaveLength(0)
})

test('a list that fails is empty for now and read again on the next use', async () => {
  const internalApi = useInternalApiStore()
  serve('GetAllServices', 500, [{ id: 1 }])
  serve('LoadByFloorplanId', 500, { items: [] })
  serve('chat/hooks', 500, { chats: [] })

  expect(await internalApi.getServices()).toBeUndefined()
  expect(await internalApi.getServices()).toEqual([{ id: 1 }])
  await expect(internalApi.loadFloorPlanById(5)).rejects.toEqual({ message: 'Status 500' })
  expect(await internalApi.loadFloorPlanById(5)).toEqual({ items: [] })
  await expect(internalApi.getChatHooks()).rejects.toThrow('Failed to fetch chat hooks')
  expect(await internalApi.getChatHooks()).toEqual({ chats: [] })
})

test('a search for groups travels in headers, whatever its letters', async () => {
  const internalApi = useInternalApiStore()
  internalApi.setDbToken('acme.example.com')
  const asked = serve('getdata/collabgroups', { view: [{ collabgroupid: 1, avatar: 42 }] })
  const search = { fields: ['groupname'], values: ['Łódź, North'] }
  expect(await internalApi.searchCollabGroups({ search })).toEqual([
    { collabgroupid: 1, avatar: 'https://acme.example.com/webapi/Image/a/42' },
  ])
  const { method, headers } = asked[0] ?? {}
  expect(method).toBe('GET')
  expect(headers?.get('searchterm.values')).toBe('Å\u0081Ã³dÅº% North')
  expect(Object.fromEntries(headers ?? [])).toMatchObject({
    auth_token: 'secret',
    orvanta_context: 'vx3_public',
    'order.orderby': 'groupname',
    'pagination.count': '1000',
  })
})

test('all places come sorted, by a key that caches tell permissions apart by', async () => {
  const rows = [
    { id: 1, n: 'Second', t: 1, o: 2 },
    { id: 2, n: 'First', t: 2, o: 1 },
  ]
  const asked = serve('locationfieldsettingandrestype', { view: rows })
  const places = await useInternalApiStore().getFastLocations()
  expect(places.map(({ name }) => name)).toEqual(['First', 'Second'])
  expect(atob(asked[0]?.headers.get('orvanta_ck') ?? '')).toBe('1,10,9acmeenGMT')
})
