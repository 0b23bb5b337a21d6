/** One visit to the application. */
export interface TrackerSession {
  /** The format; sessions of other formats are never sent. */
  v: number
  pv: string
  id: string
  /** When it began, and when something last happened: ISO texts, which sort by time. */
  st: string
  lt: string
  db: string | null
  rd: string
  hd: string
  pf: string
  app: string
  /** Width and height of the window. */
  sz: string
  u: number
  stz: string
  sl: string
  ua: string
  tt: string | null
  /** A number, since IndexedDB can't index booleans. */
  done: 0 | 1
}

export interface TrackerEvent {
  /** The session's id. */
  s: string
  t: string
  /** The route's name. */
  r: string
  e: number
}

let database: Promise<IDBDatabase> | undefined
/** The open database, for synchronous use: a closing page can't await. */
let connection: IDBDatabase | undefined

/** The session and event object stores, in a new transaction. */
export async function openUsageStores() {
  database ??= openDatabase()
  const transaction = (await database).transaction(['sessions', 'tracking_events'], 'readwrite')
  return {
    sessions: transaction.objectStore('sessions'),
    events: transaction.objectStore('tracking_events'),
  }
}

export type UsageStores = Awaited<ReturnType<typeof openUsageStores>>

/** For `pagehide`: only a write that is committed immediately survives the page. */
export function storeAtOnce(session: TrackerSession) {
  const transaction = connection?.transaction('sessions', 'readwrite')
  transaction?.objectStore('sessions').put(session)
  transaction?.commit()
}

async function openDatabase() {
  try {
    const request = indexedDB.open('vx3_usage', 1)
    request.onupgradeneeded = () => createStores(request.result)
    const opened = await resultOf(request)
    // Another tab wants to upgrade or delete the database, or the browser has closed it.
    opened.onversionchange = () => {
      opened.close()
      forgetDatabase()
    }
    opened.onclose = forgetDatabase
    connection = opened
    return opened
  } catch (error) {
    forgetDatabase()
    throw error
  }
}

function forgetDatabase() {
  database = connection = undefined
}

function createStores(created: IDBDatabase) {
  const options = { keyPath: 'id', autoIncrement: true }
  created.createObjectStore('sessions', options).createIndex('done_idx', 'done')
  created.createObjectStore('tracking_events', options).createIndex('session_idx', 's')
}

export function resultOf<Result>(request: IDBRequest<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = (event) => {
      // Else one failure would undo the whole transaction.
      event.preventDefault()
      reject(request.error)
    }
  })
}
