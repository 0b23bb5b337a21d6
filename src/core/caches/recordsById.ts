import { shallowReactive } from 'vue'
import type { RecordId } from '../server/batchedRead'

/**
 * Records that are read once each and then kept. Whoever looks one up is told when it arrives. Ids
 * may be numbers or their digits; an id that the server doesn't know answers null.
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
    // Unless it was forgotten meanwhile.
    const isWanted = () => pending.get(key) === reading && pending.delete(key)
    reading.then((record) => isWanted() && record && records.set(key, record), isWanted)
    return reading
  }

  function getCached(id: RecordId) {
    return records.get(String(id)) ?? null
  }

  /** Counts more than an answer that is still on its way. */
  function put(id: RecordId, record: Row) {
    pending.delete(String(id))
    records.set(String(id), record)
  }

  /** Reads whatever is kept once more; a former record stays until its fresh one is here. */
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
