/*
 * Exercises the store's requests and what it makes of the answers. Before each test a host with a
 * session and a user is provided, and afterwards the initial host is put back. `serve` sets the
 * answers for a path and returns the requests that were made, so a test can check both the body
 * sent and the value returned.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useApiStore } from './apiStore'
import { host, provideHost } from './host'
import type { BookingFormRecord } from './records/bookingForm'
import { ReservationOccurrence } from './records/reservation'
import { buildSave6Request } from './records/saveRequest'
import { serve } from './testing'

/**
 * Taken before any test provides a host, both to fill in the rest of the session and to be
 * restored afterwards.
 */
const nobody = host()
const validateToken = vi.fn()
let users: { primaryUserId?: number; targetUserId?: number }

beforeEach(() => {
  users = { primaryUserId: 7, targetUserId: 7 }
  const session = { ...nobody.authkit(), token: 'secret', userid: 7, validateToken }
  // The host hands out whatever `users` holds at the time of the call, so a test can switch the
  // target user without providing a new host.
  provideHost({ authkit: () => session, user: () => users })
})

afterEach(() => {
  provideHost(nobody)
  vi.clearAllMocks()
})

test('requests tell for whom they are made only while that is someone else', async () => {
  const api = useApiStore()
  expect(api.delegateAuthHeader).toEqual({ auth_token: 'secret' })
  users.targetUserId = 8
  expect(api.delegateAuthHeader).toEqual({ auth_token: 'secret', 'fennoro-delegateRequest': '8' })
  // Two reads must not share an object, or a header added by one caller would turn up in another's
  // request.
  expect(api.delegateAuthHeader).not.toBe(api.delegateAuthHeader)
  const { headers } = api.apiRequestOptionDefaults({}, { 'fennoro-version': '1' })
  expect(headers).toMatchObject({ 'fennoro-version': '1', 'Content-Type': 'application/json' })
})

test('booking forms of other platforms stay out, ours come ready to use', async () => {
  // The work periods are deliberately listed with the later one first, and only the third field
  // has a code of its own.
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
  // The second form differs in its id and its platforms. It lacks platform 4, so just the first
  // may remain.
  serve('getdata/forms', { view: [form, { ...form, id: 2, formplatforms: [1, 2] }] })
  const forms = await useApiStore().getForms()
  expect(forms).toHaveLength(1)
  // The location field is gone, `notes` takes its code from its `fguid`, and `a1` keeps the code
  // `subject`. The periods are sorted by start, 480 before 720, and appear under both spellings.
  // Lists that the record lacks come out empty.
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
  const api = useApiStore()
  // The answers are given in turn: the first save gets nothing, the second a new token.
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
  await api.saveUserSettings({ usersettings, timezone: 'GMT' })
  expect(validateToken).not.toHaveBeenCalled()
  await api.saveUserSettings({ usersettings, timezone: 'GMT' })
  expect(validateToken).toHaveBeenCalledExactlyOnceWith('fresh', 'GMT')
  // The settings travel as JSON text inside the body, not as a nested object.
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
  const api = useApiStore()
  // The three answers are used in order: '0' becomes null, '12' stays text, and an answer without
  // a `view` is an error.
  expect((await api.loadUserSettings()).workingoffice).toBeNull()
  expect((await api.loadUserSettings()).workingoffice).toBe('12')
  await expect(api.loadUserSettings()).rejects.toThrow('no user settings')
})

test('calendars are counted by their state', async () => {
  const rows = [1, 1, 3].map((status, userid) => ({ userid, status }))
  serve('outlookavailability', rows)
  const request = { userids: [0, 1, 2], datefrom: '', dateto: '' }
  // State 2 is counted as 0 although nobody has it, so callers needn't handle a missing count.
  expect(await useApiStore().getOutlookAvailability(request)).toEqual({
    users: { 0: 1, 1: 1, 2: 3 },
    counts: { 1: 2, 2: 0, 3: 1 },
  })
})

test('a host who is also invited is searched for once', async () => {
  const asked = serve('QueryLocationInfo', { locations: [] })
  // Ann's address is nested in `user` while Ben's is on the attendee itself. Both are expected as
  // a plain `email` in the request.
  const ann = { userid: 1, user: { email: 'ann@example.com' }, attendeetype: 1 } as const
  const ben = { userid: 2, email: 'ben@example.com', attendeetype: 2 } as const
  await useApiStore().getLocationsInfo({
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
  // Ann stays among the hosts and is dropped from the required attendees. Empty and null dates are
  // both sent as `/Date(0)/`. The start keeps its clock time: 9 o'clock local is written as 9
  // o'clock UTC.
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
  const conflicts = await useApiStore().checkConflicts({ ...request, occurrenceDate: wireDate })
  // The occurrence date given by the caller is replaced by the zero date, which widens the check
  // from one occurrence to the series.
  expect(asked[0]?.body).toMatchObject({ occurrenceDate: '/Date(0)/', token: 'secret' })
  // The wire's 9 o'clock UTC is read back as 9 o'clock local, and a conflict without a date stays
  // without one.
  expect(conflicts).toEqual([
    { locationID: 3, occurrenceDate: new Date(2024, 2, 5, 9) },
    { locationID: 4 },
  ])
})

test('a signed link performs its own action and no other call', async () => {
  const api = useApiStore()
  const asked = serve('action/reservation/approve', { message: 'Approved' })
  expect(await api.getAction('reservation/approve', 'signature', { id: '4' })).toEqual({
    message: 'Approved',
  })
  expect(asked[0]?.headers.get('vx3_actionsig')).toBe('signature')
  expect(asked[0]?.body).toEqual({ id: '4' })

  const others = serve('deletecollabgroup', {})
  // Each entry either climbs out of the action path, written plainly, percent-encoded once or
  // twice, or with a backslash or tab, or ends the path early with `?` or `#`.
  const ways = ['../', '%2e%2E/', '..%252f', 'x/..\\../', '.\t./', 'approve?x=/', 'approve#/']
  for (const way of ways) {
    const path = `${way}collabgroups/deletecollabgroup`
    await expect(api.getAction(path, 'signature', {})).rejects.toThrow('nowhere')
  }
  // The first request is the approval above, so it is skipped; no further one may have been sent
  // on either path.
  expect([...asked.slice(1), ...others]).toEqual([])
})
