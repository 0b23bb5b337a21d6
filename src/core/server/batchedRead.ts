import { deepFreeze } from '../caches/deepFreeze'
import { onReadReset } from './readResets'

export type RecordId = number | string

interface Batch<Row> {
  /** Keyed by `String(id)`, since callers pass both numbers and numeric strings. */
  ids: Map<string, RecordId>
  rows: Promise<Map<string, Row>>
  send: () => void
  cancel: () => void
}

/** Milliseconds to wait for more ids before sending the batch. */
const WAIT = 20

/**
 * Batches loads of single records, such as the people in a list, into one request. Records are
 * frozen; an id that the server doesn't know resolves to null.
 */
export function batchedRead<Row extends object>(
  load: (ids: RecordId[]) => Promise<Row[]>,
  idOf: (row: Row) => RecordId,
) {
  let waiting: Batch<Row> | undefined
  let timer: ReturnType<typeof setTimeout> | undefined

  async function read(id: RecordId) {
    const batch = (waiting ??= startBatch())
    if (!batch.ids.has(String(id))) batch.ids.set(String(id), id)
    clearTimeout(timer)
    timer = setTimeout(batch.send, WAIT)
    const rows = await batch.rows
    return rows.get(String(id)) ?? null
  }

  function startBatch(): Batch<Row> {
    const ids = new Map<string, RecordId>()
    let send = () => {}
    let cancel = () => {}
    const rows = new Promise<Row[]>((resolve, reject) => {
      send = () => {
        waiting = undefined
        resolve(load(Array.from(ids.values())))
      }
      cancel = () => reject(new Error('The session has ended'))
    })
    return { ids, rows: rows.then(indexRows), send, cancel }
  }

  function indexRows(rows: Row[]) {
    return new Map(rows.map((row) => [String(idOf(row)), deepFreeze(row)]))
  }

  /** Rejects the unsent batch when the session ends. */
  function cancel() {
    clearTimeout(timer)
    waiting?.cancel()
    waiting = undefined
  }
  onReadReset(cancel)

  return { read }
}
