import { onReadReset } from './readResets'

/**
 * Caches the promise of `load` by its arguments until the session ends. A failure is passed on to
 * the waiting callers and isn't cached.
 */
export function keptRead<Arguments extends (string | number)[], Answer>(
  load: (...given: Arguments) => Promise<Answer>,
  { outlivesSession = false } = {},
) {
  const answers = new Map<string, Promise<Answer>>()

  function read(...given: Arguments): Promise<Answer> {
    const key = given.join()
    const known = answers.get(key)
    if (known) return known
    const answer = load(...given)
    answers.set(key, answer)
    answer.catch(() => {
      if (answers.get(key) === answer) answers.delete(key)
    })
    return answer
  }

  /** Clears the cache, including the requests in flight. */
  function forget() {
    answers.clear()
  }
  onReadReset(forget, outlivesSession)

  return {
    read,
    /** Like `read`, but resolves to undefined on failure: for lists that a page can do without. */
    readOrNothing: (...given: Arguments) => read(...given).catch(() => undefined),
    forget,
  }
}
