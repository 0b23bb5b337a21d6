/*
 * Runs the tracker against IndexedDB with a mocked beacon: a test usually stores sessions
 * directly, starts a new one, then compares what was sent with what is left. Starting a session
 * doesn't wait for the upload, so results of an upload are polled for. The database is deleted
 * around each test, and the open session is ended first.
 */
import { afterEach, beforeEach, expect, test, vi, type MockInstance } from 'vitest'
import { serve } from '@/core/testing'
import { useAuthkitStore } from './sign-in/authkitStore'
import { useTrackerStore } from './trackerStore'
import { openUsageStores, resultOf, type TrackerEvent, type TrackerSession } from './usageStorage'

const HOUR = 3_600_000
const URL = 'https://usage.example/sessions'

const start = { hostDomain: 'https://demo.example', platform: 'ios', app: 'web-kq' }
let sendBeacon: MockInstance<typeof navigator.sendBeacon>

beforeEach(async () => {
  // Test files share the database, and pages of an earlier one may have counted visits.
  await resultOf(indexedDB.deleteDatabase('vx3_usage'))
  // The user and `dbtoken` are those that `session()` uses by default, so stored sessions belong
  // to the signed-in person unless a test says otherwise.
  useAuthkitStore().authData = { userid: 7, dbtoken: 'demo', trackingurl: URL, trackingtoken: 'T7' }
  // True means that the browser has accepted the data, so no POST follows unless a test changes
  // this.
  sendBeacon = vi.spyOn(navigator, 'sendBeacon').mockReturnValue(true)
  vi.spyOn(console, 'info').mockReturnValue()
  vi.spyOn(console, 'warn').mockReturnValue()
})

afterEach(async () => {
  // End the session, so that late events don't leak into the next test.
  await useTrackerStore().endSession()
  vi.restoreAllMocks()
  await resultOf(indexedDB.deleteDatabase('vx3_usage'))
})

/**
 * Both reads are requested before either is awaited, because an IndexedDB transaction closes once
 * it has no request pending.
 */
async function stored() {
  const { sessions, events } = await openUsageStores()
  const [sessionList, eventList]: [TrackerSession[], TrackerEvent[]] = await Promise.all([
    resultOf(sessions.getAll()),
    resultOf(events.getAll()),
  ])
  return { sessions: sessionList, events: eventList }
}

/**
 * By default a finished session in the current format, active just now, so that each test states
 * only the difference it is about.
 */
function session(id: string, changes: Partial<TrackerSession> = {}): TrackerSession {
  const now = new Date().toISOString()
  const place = { rd: 'demo.example', hd: 'https://demo.example', pf: 'web', app: 'web-kq' }
  const device = { sz: '390x844', stz: 'UTC', sl: 'en', ua: 'A browser' }
  const own = { v: 1, pv: '1', id, st: now, lt: now, db: 'demo', u: 7, tt: 'T7', done: 1 as const }
  return { ...place, ...device, ...own, ...changes }
}

/** Stores the sessions, each with one event. */
async function store(...list: TrackerSession[]) {
  const { sessions, events } = await openUsageStores()
  const writes = list.flatMap((entry) => [
    resultOf(sessions.put(entry)),
    resultOf(events.add({ s: entry.id, t: entry.st, r: `page-of-${entry.id}`, e: 1 })),
  ])
  await Promise.all(writes)
}

const storedIds = async () => (await stored()).sessions.map(({ id }) => id).toSorted()

test('a new start finishes the session before it, and sends it without saying whose it was', async () => {
  const { startSession, trackEvent, EVENT_TYPES } = useTrackerStore()
  await startSession(start)
  await trackEvent('authenticated.agenda', EVENT_TYPES.NAVIGATE)
  await trackEvent('authenticated.book', EVENT_TYPES.NAVIGATE)
  // Neither this type, which `EVENT_TYPES` lacks, nor the empty route below may be stored: two
  // events are expected from four calls.
  await trackEvent('authenticated.book', 2)
  await trackEvent('', EVENT_TYPES.NAVIGATE)
  const { sessions, events } = await stored()
  // The session's last activity equals the time of its latest event, as both are written with the
  // same timestamp.
  expect(sessions).toMatchObject([{ u: 7, db: 'demo', done: 0, pf: 'ios', lt: events[1].t }])
  expect(sendBeacon).not.toHaveBeenCalled()

  await startSession(start)
  await expect.poll(async () => (await stored()).events).toEqual([])
  const [[url, blob]] = sendBeacon.mock.calls
  expect(url).toBe(URL)
  expect((blob as Blob).type).toBe('application/json')
  // These three fields must stay on the device; everything else is expected in the upload
  // unchanged.
  const { db: _db, u: _u, done: _done, ...sent } = sessions[0]
  const visits = events.map(({ t, r, e }) => ({ t, r, e }))
  const body = JSON.parse(await (blob as Blob).text())
  expect(body).toEqual({ sessions: [{ ...sent, events: visits }] })
  expect(visits.map(({ r }) => r)).toEqual(['authenticated.agenda', 'authenticated.book'])
  // `toEqual` ignores the order of properties, so the order is checked separately.
  expect(Object.keys(body.sessions[0]).join()).toBe(
    'v,pv,id,st,lt,rd,hd,pf,app,sz,stz,sl,ua,tt,events',
  )
  expect(await storedIds()).not.toContain(sessions[0].id)
})

test('open sessions of other people, organisations and days are finished; those of other tabs go on', async () => {
  // A session is old after 24 hours without activity: 23 is still within the limit, 25 is beyond
  // it.
  const ago = (hours: number) => new Date(Date.now() - hours * HOUR).toISOString()
  await store(
    session('other-tab', { done: 0, lt: ago(23) }),
    session('yesterday', { done: 0, lt: ago(25) }),
    session('other-person', { done: 0, u: 8 }),
    session('elsewhere', { done: 0, db: 'sso' }),
  )
  // The version serves to recognise the new session, whose id is generated.
  await useTrackerStore().startSession({ ...start, productVersion: 'new' })
  // Of five sessions, "yesterday" and "other-person" are finished and sent. "elsewhere" is
  // finished too, but waits because its `dbtoken` differs.
  await expect.poll(async () => (await stored()).sessions).toHaveLength(3)
  const left = (await stored()).sessions.map(({ id, pv, done }) => [pv === 'new' ? pv : id, done])
  expect(Object.fromEntries(left)).toEqual({ new: 0, 'other-tab': 0, elsewhere: 1 })
})

test('what a beacon can’t take is posted, and stays until that has succeeded', async () => {
  sendBeacon.mockReturnValue(false)
  const posts = serve('/sessions', 503, {})
  await store(session('a'), session('old-format', { v: 2 }))
  await useTrackerStore().startSession(start)
  // The outdated session goes although the POST failed, because only the current format is
  // uploaded; "a" has to stay for the next attempt.
  await expect.poll(storedIds).not.toContain('old-format')
  expect(await storedIds()).toContain('a')
  expect(console.warn).toHaveBeenCalledWith(
    'Failed to send usage data - retaining for future attempt',
  )

  await useTrackerStore().startSession(start)
  await expect.poll(storedIds).not.toContain('a')
  // The first POST holds "a" alone. The second holds "a" and the session of the first start, which
  // the second start has finished.
  expect(posts.map(({ body }) => (body as { sessions: object[] }).sessions.length)).toEqual([1, 2])
})

test('what was counted in an organisation goes to its own address alone', async () => {
  await store(session('at-demo'), session('elsewhere', { db: 'sso' }))
  // Waits for the beacon with this number, counted from 1, and gives its address followed by the
  // ids it carried.
  const sent = async (call: number) => {
    await expect.poll(() => sendBeacon.mock.calls.length).toBe(call)
    const [url, blob] = sendBeacon.mock.calls[call - 1]
    const { sessions } = JSON.parse(await (blob as Blob).text())
    return [url, ...sessions.map(({ id }: TrackerSession) => id)]
  }
  await useTrackerStore().startSession(start)
  expect(await sent(1)).toEqual([URL, 'at-demo'])
  await expect.poll(storedIds).not.toContain('at-demo')
  expect(await storedIds()).toContain('elsewhere')

  // Finishes the session while "demo" is still signed in. It then waits under that `dbtoken`, so
  // the second beacon carries "elsewhere" alone.
  await useTrackerStore().endSession()
  useAuthkitStore().authData = { userid: 7, dbtoken: 'sso', trackingurl: 'https://sso.example/' }
  await useTrackerStore().startSession(start)
  expect(await sent(2)).toEqual(['https://sso.example/', 'elsewhere'])
})

test('only what was sent is deleted', async () => {
  await store(session('unreadable'), session('a'))
  const { getAll } = IDBIndex.prototype
  // Fails only when the events of "unreadable" are read; other queries, such as those for open and
  // finished sessions, reach the real method saved above.
  vi.spyOn(IDBIndex.prototype, 'getAll').mockImplementation(function (this: IDBIndex, query) {
    if (query === 'unreadable') throw new DOMException('', 'DataError')
    return getAll.call(this, query)
  })
  await useTrackerStore().startSession(start)
  await expect.poll(storedIds).not.toContain('a')
  expect(await storedIds()).toContain('unreadable')
})

test('another format alone is neither sent nor deleted', async () => {
  await store(session('old-format', { v: 2 }))
  const reads = vi.spyOn(IDBIndex.prototype, 'getAll')
  await useTrackerStore().startSession(start)
  // The two reads are for open sessions (0) and finished ones (1). A third would mean that the
  // events of the outdated session had been read.
  await expect.poll(() => reads.mock.calls.flat()).toEqual([0, 1])
  expect(await storedIds()).toContain('old-format')
  expect(sendBeacon).not.toHaveBeenCalled()
})

test('without a tracking address, the 100 latest sessions wait', async () => {
  // Without `trackingurl` no session can be sent, so all 105 fall under the limit.
  useAuthkitStore().authData = { userid: 7, dbtoken: 'demo' }
  const day = (index: number) => new Date(Date.UTC(2026, 0, 1 + index)).toISOString()
  // The ids sort the other way round than the times.
  const list = Array.from({ length: 105 }, (_, index) =>
    session(String(900 - index), { st: day(index) }),
  )
  await store(...list)
  await useTrackerStore().startSession(start)
  await expect.poll(async () => (await stored()).events).toHaveLength(100)
  const left = await storedIds()
  // The 100 that were kept and the one just started, which has no events yet.
  expect(left).toHaveLength(101)
  // Ids count down from 900 while the days go up, so the five oldest are 900 to 896, and 895 is
  // the first to survive.
  expect(left).not.toContain('896')
  expect(left).toContain('895')
  expect(console.info).toHaveBeenCalledWith(
    'Deleted 5 oldest sessions to stay under 100 session limit',
  )
})

test('a browser without storage counts nothing and breaks nothing', async () => {
  const errors = vi.spyOn(console, 'error').mockReturnValue()
  await resultOf(indexedDB.deleteDatabase('vx3_usage'))
  vi.spyOn(indexedDB, 'open').mockImplementation(() => {
    throw new DOMException('', 'SecurityError')
  })
  const { startSession, trackEvent, endSession } = useTrackerStore()
  await startSession(start)
  await trackEvent('authenticated.agenda', 1)
  await endSession()
  // `trackEvent` and `endSession` add no message: the failed start left no current session, so
  // they return before opening the storage.
  await expect
    .poll(() => errors.mock.calls.map(([message]) => message))
    .toEqual([
      'Failed to mark stale usage sessions as done:',
      'Failed to start usage tracking session:',
      'Failed to flush usage tracking sessions:',
    ])
})
