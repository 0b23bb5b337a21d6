import { shallowReactive } from 'vue'
import type { RecordId } from '../server/batchedRead'

/**
 * A reactive cache of records, each loaded once. Ids may be numbers or numeric strings; an id that
 * the server doesn't know resolves to null.
 */
export function recordsById<Row extends object>(load: (id: RecordId) => Promise<Row | null>) {
  const records = shallowReactive(new Map<string, Row>())
  const pending = new Map<string, Promise<Row | null>>()

  async function loadById(id: RecordId): Promise<Row | null> {
    const key = String(id)
    return records.get(key) ?? pending.get(key) ?? start(key, id)
  }

  function start(key: string, id: RecordId) {
    const reading = load(id)
    pending.set(key, reading)
    // False if the request was superseded or its id was cleared meanwhile.
    const isWanted = () => pending.get(key) === reading && pending.delete(key)
    reading.then((record) => isWanted() && record && records.set(key, record), isWanted)
    return reading
  }

  function getCached(id: RecordId) {
    return records.get(String(id)) ?? null
  }

  /** Stores a record; the result of a request in flight won't overwrite it. */
  function put(id: RecordId, record: Row) {
    pending.delete(String(id))
    records.set(String(id), record)
  }

  /** Reloads all cached records; each old one stays until its replacement arrives. */
  function reloadAll() {
    for (const key of records.keys()) start(key, key).catch(() => {})
  }

  function forget(id: RecordId) {
    records.delete(String(id))
    pending.delete(String(id))
  }

  function forgetAll() {
    records.clear()
    pending.clear()
  }

  return { loadById, getCached, put, reloadAll, forget, forgetAll }
}
