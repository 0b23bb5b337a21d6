import { shallowRef } from 'vue'

/**
 * A read whose answer stays in `value`, where screens see it arrive; null until then. Callers share
 * a read under way. Failures and empty answers are not kept, so that the next call asks again.
 */
export function keptValue<Answer>(load: () => Promise<Answer | null | undefined>) {
  const value = shallowRef<Answer | null>(null)
  let pending: Promise<Answer | null> | undefined
  let latest = 0

  function read(): Promise<Answer | null> {
    return value.value === null ? (pending ?? reload()) : Promise.resolve(value.value)
  }

  /** Asks again; a former answer stays until the new one is here. */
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

  /** Also for a read under way: its answer comes too late to be kept. */
  function forget() {
    latest++
    pending = undefined
    value.value = null
  }

  return { value, read, reload, forget }
}
