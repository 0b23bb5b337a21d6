import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { resetCaches } from '../caches/cacheResets'
import { host, provideHost, type SessionKeeper } from '../host'
import type { BookingFormRecord } from '../records/bookingForm'
import { ReservationOccurrence } from '../records/reservations/reservation'
import { buildSave6Request } from '../records/reservations/saveRequest'
import { setDbToken } from '../server/hostDomain'
import { serve } from '../testing'
import { loadFloorPlanById } from './floorPlans'
import { getCollabGroupCategories, searchCollabGroups } from './groups'
import { saveUserLanguage } from './languages'
import { getAllTimezones, getServices, getTags } from './lists'
import { getOutlookAvailability, getOutlookAvailabilitySuggestedTimes } from './people'
import { getLocationsAvailability, getLocationsInfo } from './placeSearch'
import { getFastLocations, getLocation } from './places'
import { saveUserProfile } from './preferences'
import { checkConflicts, getAction, getRecurrenceInstances } from './reservationChanges'
import { getChatHooks, loadRule } from './rules'
import { getForms, loadUserSettings, saveUserSettings } from './settings'
import { getUserStatus } from './workStatus'
import { login, validateToken as validateSession } from './signIn'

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

test('a conflict while saving preferences is an answer, not an error', async () => {
  serve('SaveUserProfile', 409)
  const profile = { profile_hash: 'a', profile_value: '{}' }
  expect((await saveUserProfile(profile)).status).toBe(409)
})

test('the session check of the start page serves once, and only for the same question', async () => {
  const asked = serve('ValidateLoginToken', { userid: 2 })
  const begin = () => {
    const answer = Promise.resolve(Response.json({ userid: 1 }))
    window.sessionCheck = { body: '{"cookieduration":1}', answer }
  }
  const question = { token: undefined, timezone: undefined, cookieduration: 1 } as const

  begin()
  setDbToken(location.origin)
  expect(await validateSession(question)).toEqual({ userid: 1 })
  expect(await validateSession(question)).toEqual({ userid: 2 })
  begin()
  expect(await validateSession({ ...question, token: 'other' })).toEqual({ userid: 2 })
  begin()
  setDbToken('other.example')
  expect(await validateSession(question)).toEqual({ userid: 2 })
  expect(asked).toHaveLength(3)
  expect(window.sessionCheck).toBeUndefined()
})

test('sign-in sends what was typed without the spaces around it', async () => {
  const asked = serve('UsersWS.svc/Login', {})
  const [entryDomain, email] = [' acme ', ' ann@example.com ']
  const rest = { password: ' p ', timezone: 'CET-1>CET-1', locale: 'en' }
  await login({ entryDomain, email, ...rest })
  expect(asked[0]?.body).toEqual({
    dbtoken: 'acme',
    device: '',
    usernameOrEmail: 'ann@example.com',
    remember: true,
    ...rest,
  })
})

test('a new language forgets the tags only when a new login comes with it', async () => {
  const tags = serve('GetAllTags', [{ tagid: '1b3287f1-cc8a-4f24-bd65-79ce46f1f710' }])
  serve('setuserlanguage', undefined, 'fresh')

  expect(await getTags()).toMatchObject([{ icon: 'thumb-up' }])
  await saveUserLanguage('de', 1)
  await getTags()
  expect(tags).toHaveLength(1)

  await saveUserLanguage('de', 1)
  await getTags()
  expect(tags).toHaveLength(2)
  expect(validateToken).toHaveBeenCalledExactlyOnceWith('fresh')
})

test('records asked for together come in one request, frozen', async () => {
  const asked = serve('GetLocations', [{ id: 2, name: 'Room', fields: [{ id: 7, value: 'x' }] }])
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
  const rules = serve('GetEnabledRules', [{ id: 4 }])
  const categories = serve('collabgroupcategories', { view: [] })
  const locations = serve('GetLocations', [])
  const readAll = async () => {
    await getCollabGroupCategories()
    return loadRule(4)
  }

  expect(await readAll()).toMatchObject({ id: 4, code: 'exec(true);' })
  const waiting = getLocation(1)
  const refused = expect(waiting).rejects.toThrow('session')
  await Promise.resolve()
  resetCaches(['server-reads'])
  await refused
  await readAll()

  expect(rules).toHaveLength(2)
  expect(categories).toHaveLength(1)
  expect(locations).toHaveLength(0)
})

test('a list that fails is empty for now and read again on the next use', async () => {
  serve('GetAllServices', 500, [{ id: 1 }])
  serve('LoadByFloorplanId', 500, { items: [] })
  serve('chat/hooks', 500, { chats: [] })

  expect(await getServices()).toBeUndefined()
  expect(await getServices()).toMatchObject([{ id: 1 }])
  await expect(loadFloorPlanById(5)).rejects.toMatchObject({ message: 'Status 500' })
  expect(await loadFloorPlanById(5)).toEqual({ items: [], fields: [] })
  await expect(getChatHooks()).rejects.toThrow('Failed to fetch chat hooks')
  expect(await getChatHooks()).toEqual({ chats: [] })
})

test('null in place of a list is an empty one, and a row that is null is left out', async () => {
  const form = { id: 1, name: 'Desk', displayorder: 1, formplatforms: [4], fields: [] }
  serve('getdata/forms', {
    view: [{ ...form, fields: null }, { ...form, formplatforms: null }, null],
  })
  serve('GetEnabledRules', [{ id: 4, groups: null, services: null, locations: null }])
  serve('getuserstatus', [null, { date: '2026-06-01T00:00:00Z', status: null }])
  serve('GetAllServices', null)
  serve('loadtimezones', [{ code: 'GMT', othercodes: null }])

  expect(await getForms()).toMatchObject([{ id: 1, fields: [] }])
  expect(await loadRule(4)).toMatchObject({ groups: [], services: [], locations: [] })
  const day = { datefrom: '', dateto: '' }
  expect(await getUserStatus(day)).toMatchObject([{ status: [], buildingids: [] }])
  expect(await getServices()).toEqual([])
  expect(await getAllTimezones()).toEqual([{ code: 'GMT', othercodes: [] }])
})

test('a search for groups travels in headers, whatever its letters', async () => {
  setDbToken('acme.example.com')
  const asked = serve('getdata/collabgroups', { view: [{ collabgroupid: 1, avatar: 42 }] })
  const search = { fields: ['groupname'], values: ['Łódź, North'] }
  expect(await searchCollabGroups({ search })).toEqual([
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
  const places = await getFastLocations()
  expect(places.map(({ name }) => name)).toEqual(['First', 'Second'])
  expect(atob(asked[0]?.headers.get('orvanta_ck') ?? '')).toBe('1,10,9acmeenGMT')
})

test('booking forms of other platforms stay out, ours come ready to use', async () => {
  const form: BookingFormRecord = {
    id: 1,
    name: 'Desk',
    displayorder: 1,
    formplatforms: [2, 4],
    fields: [{ fguid: 'location' }, { fguid: 'notes' }, { fguid: 'a1', code: 'subject' }],
    workperiods: [
      { id: 2, name: 'Afternoon', startsat: 720, endsat: 1020, preselect: false },
      { id: 1, name: 'Morning', startsat: 480, endsat: 720, preselect: true },
    ],
    enableworkperiods: true,
  }
  serve('getdata/forms', { view: [form, { ...form, id: 2, formplatforms: [1, 2] }] })
  const forms = await getForms()
  expect(forms).toHaveLength(1)
  expect(forms[0]).toMatchObject({
    fields: [{ code: 'notes' }, { code: 'subject' }],
    groups: [],
    workperiods: [{ startsat: 480 }, { startsat: 720 }],
    workPeriods: [{ startsat: 480 }, { startsat: 720 }],
    enableWorkPeriods: true,
    resourceTypes: [],
  })
})

test('a save of settings that comes with a new login hands it on with the zone', async () => {
  const asked = serve('SaveSettings', undefined, 'fresh')
  const usersettings = {
    workingdays: [2, 4],
    timeintervalresolution: 15,
    newpassword: '',
    confirmpassword: '',
    profilepic: '',
    allowcolleaguestofindme: false,
    displaydevicecalendar: false,
    workfromhome: false,
  }
  await saveUserSettings({ usersettings, timezone: 'GMT' })
  expect(validateToken).not.toHaveBeenCalled()
  await saveUserSettings({ usersettings, timezone: 'GMT' })
  expect(validateToken).toHaveBeenCalledExactlyOnceWith('fresh', 'GMT')
  expect(asked[0]?.body).toEqual({
    usersettings: JSON.stringify(usersettings),
    timezone: 'GMT',
    cookieduration: 1,
    token: 'secret',
  })
})

test('no building of one’s own is none, not building 0', async () => {
  serve(
    'usermobilesettings',
    { view: [{ workingoffice: '0' }] },
    { view: [{ workingoffice: '12' }] },
    {},
  )
  expect((await loadUserSettings()).workingoffice).toBeNull()
  expect((await loadUserSettings()).workingoffice).toBe('12')
  await expect(loadUserSettings()).rejects.toThrow('no user settings')
})

test('calendars are counted by their state', async () => {
  const rows = [1, 1, 3].map((status, userid) => ({ userid, status }))
  serve('outlookavailability', rows)
  const request = { userids: [0, 1, 2], datefrom: '', dateto: '' }
  expect(await getOutlookAvailability(request)).toEqual({
    users: { 0: 1, 1: 1, 2: 3 },
    counts: { 1: 2, 2: 0, 3: 1 },
  })
})

test('a host who is also invited is searched for once', async () => {
  const asked = serve('QueryLocationInfo', { locations: [] })
  const ann = { userid: 1, user: { email: 'ann@example.com' }, attendeetype: 1 } as const
  const ben = { userid: 2, email: 'ben@example.com', attendeetype: 2 } as const
  await getLocationsInfo({
    formid: 1,
    searchid: null,
    sortorder: 0,
    sortdirection: 0,
    currentuserfilters: '',
    ignoredcalculatedfilters: [],
    generatetags: true,
    pagenumber: 0,
    pagesize: 10,
    appointmentdata: {
      subject: '',
      reservationId: '',
      occurrenceDate: '',
      startDate: new Date(2024, 2, 5, 9),
      endDate: null,
      hosts: [ann],
      requiredattendees: [ann, ben],
      optionalattendees: [],
    },
  })
  expect(asked[0]?.body).toMatchObject({
    platformid: 4,
    appointmentdata: {
      occurrenceDate: '/Date(0)/',
      startDate: `/Date(${Date.UTC(2024, 2, 5, 9)})/`,
      endDate: '/Date(0)/',
      hosts: [{ email: 'ann@example.com', attendeetype: 1 }],
      requiredattendees: [{ email: 'ben@example.com', attendeetype: 2 }],
    },
  })
})

test('conflicts are looked for in the whole series', async () => {
  const wireDate = `/Date(${Date.UTC(2024, 2, 5, 9)})/`
  const asked = serve('CheckConflicts', [
    { locationID: 3, occurrenceDate: wireDate },
    { locationID: 4 },
  ])
  const request = buildSave6Request(new ReservationOccurrence())
  const conflicts = await checkConflicts({ ...request, occurrenceDate: wireDate })
  expect(asked[0]?.body).toMatchObject({ occurrenceDate: '/Date(0)/', token: 'secret' })
  expect(conflicts).toEqual([
    { locationID: 3, occurrenceDate: new Date(2024, 2, 5, 9) },
    { locationID: 4 },
  ])
})

test('where there is nothing, the server may send null', async () => {
  serve('', null)
  const request = buildSave6Request(new ReservationOccurrence())
  const span = { userids: [1], datefrom: '', dateto: '' }
  expect(await checkConflicts(request)).toEqual([])
  expect(await getRecurrenceInstances(request)).toEqual([])
  expect(await getLocationsAvailability([1], '', '')).toEqual([])
  expect(await getOutlookAvailability(span)).toMatchObject({ users: {} })
  expect(await getOutlookAvailabilitySuggestedTimes(span)).toEqual([])
})

test('a signed link performs its own action and no other call', async () => {
  const asked = serve('action/reservation/approve', { message: 'Approved' })
  expect(await getAction('reservation/approve', 'signature', { id: '4' })).toEqual({
    message: 'Approved',
  })
  expect(asked[0]?.headers.get('vx3_actionsig')).toBe('signature')
  expect(asked[0]?.body).toEqual({ id: '4' })

  const others = serve('deletecollabgroup', {})
  const ways = ['../', '%2e%2E/', '..%252f', 'x/..\\../', '.\t./', 'approve?x=/', 'approve#/']
  for (const way of ways) {
    const path = `${way}collabgroups/deletecollabgroup`
    await expect(getAction(path, 'signature', {})).rejects.toThrow('nowhere')
  }
  expect([...asked.slice(1), ...others]).toEqual([])
})
