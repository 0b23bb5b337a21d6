import { onReadReset } from './readResets'

/**
 * A read whose answer, pending or settled, serves every later call with the same arguments until
 * the session ends. A failure reaches those who wait for it and is not kept.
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

  /** Also for reads under way: their answers come too late to be kept. */
  function forget() {
    answers.clear()
  }
  onReadReset(forget, outlivesSession)

  return {
    read,
    /** The same, but a failure answers nothing: for lists that a page can do without. */
    readOrNothing: (...given: Arguments) => read(...given).catch(() => undefined),
    forget,
  }
}
