import { shallowRef } from 'vue'

/**
 * Caches the result of `load` in the ref `value`, which is null until then. Concurrent callers
 * share one request. Failures and null results aren't cached, so the next call loads again.
 */
export function keptValue<Answer>(load: () => Promise<Answer | null | undefined>) {
  const value = shallowRef<Answer | null>(null)
  let pending: Promise<Answer | null> | undefined
  let latest = 0

  function read(): Promise<Answer | null> {
    return value.value === null ? (pending ?? reload()) : Promise.resolve(value.value)
  }

  /** Loads again; the old value stays until the new one arrives. */
  function reload(): Promise<Answer | null> {
    pending = start(++latest)
    return pending
  }

  async function start(mine: number) {
    try {
      const answer = (await Promise.resolve().then(load)) ?? null
      if (mine === latest) value.value = answer
      return answer
    } finally {
      if (mine === latest) pending = undefined
    }
  }

  /** Clears the cache. The result of a request in flight won't be stored. */
  function forget() {
    latest++
    pending = undefined
    value.value = null
  }

  return { value, read, reload, forget }
}
