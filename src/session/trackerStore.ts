/*
 * Keeps each session as one record, with its visits as separate records that refer to it by id. A
 * session is open with `done` 0, is finished with 1, and is deleted once it has been sent.
 * Starting a session drives the rest: it finishes stale ones, adds the new one and uploads in the
 * background. `current` is this tab's copy of its open session; without it, visits aren't counted.
 * The stored record is read again before most changes, since other tabs share the database.
 */
import { defineStore } from 'pinia'
import { HOSTDOMAIN } from '@/core/server/hostDomain'
import { createGuid } from '@/core/text/createGuid'
import { useAuthkitStore } from './sign-in/authkitStore'
import {
  openUsageStores,
  resultOf,
  storeAtOnce,
  type TrackerEvent,
  type TrackerSession,
  type UsageStores,
} from './usageStorage'

/**
 * `trackEvent` ignores types that aren't listed here.
 */
const EVENT_TYPES = { NAVIGATE: 1 } as const

/**
 * Stored with each session as `v`; sessions with another value are left out of uploads.
 */
const FORMAT = 1
const DAY = 86_400_000
/** The maximum number of finished sessions kept while there is no tracking URL for them. */
const LIMIT = 100

/**
 * Each option replaces a value that `describeSession` would otherwise take from the sign-in, the
 * browser or a default.
 */
interface SessionOptions {
  productVersion?: string
  dbtoken?: string
  rootDomain?: string
  hostDomain?: string
  platform?: string
  app?: string
  userId?: number
  systemTimezone?: string
  language?: string
  userAgent?: string
  trackingToken?: string
}

/**
 * Records page visits in IndexedDB, and uploads the finished sessions whenever a new one starts.
 * Errors are only logged, since the user's work doesn't depend on tracking.
 */
export const useTrackerStore = defineStore('tracker', () => {
  // Null before a start, after an end and when the storage fails.
  let current: TrackerSession | null = null
  // The page listener is added once, however many sessions are started.
  let endsWithPage = false
  let isSending = false

  async function startSession(options: SessionOptions = {}) {
    const session = describeSession(options)
    // Comes before the new session is added, while `current` still refers to the one to be
    // finished.
    await finishStaleSessions(session)
    try {
      const { sessions } = await openUsageStores()
      await resultOf(sessions.add(session))
      // Set only after the record is stored, so that visits aren't counted for a session that
      // doesn't exist.
      current = session
    } catch (error) {
      current = null
      console.error('Failed to start usage tracking session:', error)
    }
    // Not `unload`: phones skip it, and it disables the back/forward cache.
    if (!endsWithPage) window.addEventListener('pagehide', endWithPage)
    endsWithPage = true
    // Not awaited, so that a slow network doesn't hold up the caller.
    void sendFinishedSessions()
  }

  async function finishStaleSessions({ db, u }: TrackerSession) {
    // An open session of the same person and organisation may belong to another tab, so it goes on
    // unless it is old.
    const isStale = (session: TrackerSession) =>
      session.id === current?.id || session.db !== db || session.u !== u || isOld(session)
    try {
      const { sessions } = await openUsageStores()
      const open: TrackerSession[] = await resultOf(sessions.index('done_idx').getAll(0))
      const stale = open.filter(isStale)
      await Promise.allSettled(
        stale.map((session) => resultOf(sessions.put({ ...session, done: 1 }))),
      )
      // From here until the new session is stored, visits are ignored rather than added to a
      // finished one.
      if (stale.some(({ id }) => id === current?.id)) current = null
    } catch (error) {
      console.error('Failed to mark stale usage sessions as done:', error)
    }
  }

  async function endSession() {
    if (!current) return
    const { id } = current
    try {
      const { sessions } = await openUsageStores()
      const session: TrackerSession | undefined = await resultOf(sessions.get(id))
      // Another tab may have sent and deleted it; `put` would then bring it back.
      if (!session) return
      await resultOf(sessions.put({ ...session, lt: new Date().toISOString(), done: 1 }))
      // A new session may have started during the waiting, and must not be cleared.
      if (current?.id === id) current = null
    } catch (error) {
      console.error('Failed to end usage tracking session:', error)
    }
  }

  // Writes from the copy in memory, as the page may be gone before a read could answer.
  function endWithPage() {
    // Another tab may have finished and sent an old one meanwhile.
    if (!current || isOld(current)) return
    try {
      storeAtOnce({ ...current, lt: new Date().toISOString(), done: 1 })
      current = null
    } catch (error) {
      console.error('Failed to end usage tracking session:', error)
    }
  }

  async function trackEvent(routeName: string, eventType: number) {
    const isKnown = Object.values<number>(EVENT_TYPES).includes(eventType)
    if (!current || !routeName || !isKnown) return
    const { id } = current
    try {
      const { sessions, events } = await openUsageStores()
      const session: TrackerSession | undefined = await resultOf(sessions.get(id))
      if (!session) return
      const now = new Date().toISOString()
      const event: TrackerEvent = { s: id, t: now, r: routeName, e: eventType }
      const active = { ...session, lt: now }
      await Promise.all([resultOf(sessions.put(active)), resultOf(events.add(event))])
      // Keeps the copy up to date for `endWithPage`, which stores it without reading the record.
      if (current?.id === id) current = active
    } catch (error) {
      console.error('Failed to track usage event:', error)
    }
  }

  function usageTrackingUrl() {
    const { trackingUrl } = useAuthkitStore()
    if (trackingUrl) return trackingUrl
    console.info('Tracking URL not configured - usage tracking disabled')
    return null
  }

  async function sendFinishedSessions() {
    // One upload at a time, so that no session is sent twice.
    if (isSending) return
    // Nothing is awaited between the check and this line, so two calls can't both get past it.
    isSending = true
    try {
      const stores = await openUsageStores()
      const done: TrackerSession[] = await resultOf(stores.sessions.index('done_idx').getAll(1))
      // `endSession` stores `done: 1` before it clears `current`, so the current session can turn
      // up among the finished ones.
      const finished = done.filter(({ id }) => id !== current?.id)
      if (!finished.length) return
      const url = usageTrackingUrl()
      const { dbtoken } = useAuthkitStore()
      // Never send another organisation's sessions to this one's tracking URL.
      const own = url ? finished.filter(({ db }) => db === dbtoken) : []
      // Without a URL `own` is empty and everything waits; with one, only the sessions of other
      // organisations do.
      const waiting = finished.filter((session) => !own.includes(session))
      // Both steps use the transaction opened above, which closes when idle, so nothing but its
      // own requests may be awaited between them.
      if (waiting.length) await keepLatest(waiting, stores)
      if (url && own.length) await upload(url, own, stores)
    } catch (error) {
      console.error('Failed to flush usage tracking sessions:', error)
    } finally {
      // Also reached by the early return; otherwise no later start could upload.
      isSending = false
    }
  }

  return { EVENT_TYPES, startSession, endSession, trackEvent, usageTrackingUrl }
})

/**
 * Counts from the last activity, not from the start. A time that can't be parsed gives NaN, which
 * doesn't count as old.
 */
function isOld({ lt }: TrackerSession) {
  return Date.now() - Date.parse(lt) > DAY
}

/**
 * An empty string given as an option is kept, while an empty time zone or language of the device
 * becomes "Unknown".
 */
function describeSession(options: SessionOptions): TrackerSession {
  const authkit = useAuthkitStore()
  const now = new Date().toISOString()
  // A missing token is stored as null and any other as text, so 0 would become "0".
  const token = options.trackingToken ?? authkit.trackingToken
  return {
    v: FORMAT,
    pv: options.productVersion ?? 'Unknown',
    id: createGuid(),
    st: now,
    lt: now,
    db: options.dbtoken ?? authkit.dbtoken ?? null,
    rd: options.rootDomain ?? location.hostname,
    hd: options.hostDomain ?? HOSTDOMAIN.value ?? 'Unknown',
    pf: options.platform ?? authkit.platform,
    app: options.app ?? 'Unknown',
    sz: `${window.innerWidth}x${window.innerHeight}`,
    u: options.userId ?? authkit.userid ?? 0,
    stz: options.systemTimezone ?? (authkit.device_tz_iana || 'Unknown'),
    sl: options.language ?? (navigator.language || 'Unknown'),
    ua: options.userAgent ?? navigator.userAgent,
    tt: token == null ? null : String(token),
    done: 0,
  }
}

/**
 * Uploads the readable sessions and deletes those that were sent. Reading, `sendBeacon` and
 * deleting share one transaction, so that two tabs opening at once don't both send them.
 */
async function upload(url: string, finished: TrackerSession[], stores: UsageStores) {
  // These are deleted along with a delivery or a failed attempt, but stay when there is no
  // readable session to send.
  const outdated = finished.filter(({ v }) => v !== FORMAT)
  const reads = finished
    .filter(({ v }) => v === FORMAT)
    .map(async (session) => ({ session, events: await eventsOf(session, stores) }))
  // A session whose events can't be read drops out here, and so is neither sent nor deleted.
  const read = (await Promise.allSettled(reads)).flatMap((result) =>
    result.status === 'fulfilled' ? result.value : [],
  )
  if (!read.length) return

  const body = JSON.stringify({
    sessions: read.map(({ session, events }) => describeForUpload(session, events)),
  })
  const sent = read.map(({ session }) => session)
  // True means only that the browser has queued the data. The call is synchronous, so the
  // transaction is still open for the deletions.
  if (sendBeacon(url, body)) return discard([...outdated, ...sent], stores)
  // A beacon is limited to 64 kB, so without this POST a larger backlog would never be sent.
  const wasTaken = await post(url, body)
  if (!wasTaken) console.warn('Failed to send usage data - retaining for future attempt')
  // The first transaction closed while the POST was awaited, so the stores are opened anew.
  await discard(wasTaken ? [...outdated, ...sent] : outdated, await openUsageStores())
}

/** In the order in which they were stored. */
function eventsOf({ id }: TrackerSession, { events }: UsageStores): Promise<TrackerEvent[]> {
  return resultOf(events.index('session_idx').getAll(id))
}

/** Leaves out the user id and the organisation's `dbtoken`. */
function describeForUpload(session: TrackerSession, events: TrackerEvent[]) {
  const { v, pv, id, st, lt, rd, hd, pf, app, sz, stz, sl, ua, tt } = session
  const visits = events.map(({ t, r, e }) => ({ t, r, e }))
  return { v, pv, id, st, lt, rd, hd, pf, app, sz, stz, sl, ua, tt, events: visits }
}

function sendBeacon(url: string, body: string) {
  try {
    // A browser without `sendBeacon` gives false here, which leads to the POST.
    return !!navigator.sendBeacon?.(url, new Blob([body], { type: 'application/json' }))
  } catch {
    return false
  }
}

async function post(url: string, body: string) {
  try {
    const headers = { 'Content-Type': 'application/json' }
    // Only a status from 200 to 299 counts as taken; a failed connection gives false as well.
    return (await fetch(url, { method: 'POST', headers, body })).ok
  } catch {
    return false
  }
}

async function keepLatest(finished: TrackerSession[], stores: UsageStores) {
  console.info(
    'Usage tracking URL not available - retaining data for future send, applying storage limits',
  )
  // The start times are ISO strings in UTC, so comparing them as text puts them in order of time.
  const latestFirst = finished.toSorted((a, b) => (a.st < b.st ? 1 : -1))
  // Of 105 sessions, this takes the five that started first.
  const surplus = latestFirst.slice(LIMIT)
  if (!surplus.length) return
  await discard(surplus, stores)
  console.info(`Deleted ${surplus.length} oldest sessions to stay under ${LIMIT} session limit`)
}

/**
 * IndexedDB doesn't delete dependent records by itself, so the keys of a session's events are
 * looked up and deleted one by one.
 */
async function discard(sessions: TrackerSession[], stores: UsageStores) {
  const deletions = sessions.map(async ({ id }) => {
    const [keys] = await Promise.all([
      resultOf(stores.events.index('session_idx').getAllKeys(id)),
      resultOf(stores.sessions.delete(id)),
    ])
    await Promise.all(keys.map((key) => resultOf(stores.events.delete(key))))
  })
  // A failed deletion doesn't reject, so the caller goes on and that session may be left behind.
  await Promise.allSettled(deletions)
}
