import { startOfDay } from '@/core/dates/calendar'
import type { WallClock } from '@/core/dates/clocks'

/** Milliseconds for which calls are collected into one batch. */
const WAIT = 20

/**
 * Batches look-ups of single people or groups, such as the rows of a list, into one request per
 * date range. `load` resolves to a function that picks each one's result.
 */
export function gatheredBySpan<Asked, Answer>(
  load: (
    asked: Asked[],
    first: WallClock,
    last: WallClock,
  ) => Promise<(asked: Asked) => Answer | undefined>,
) {
  const waiting = new Map<string, { asked: Set<Asked>; answers: ReturnType<typeof load> }>()

  function start(key: string, first: WallClock, last: WallClock) {
    const asked = new Set<Asked>()
    const answers = new Promise((resolve) => setTimeout(resolve, WAIT)).then(() => {
      waiting.delete(key)
      return load([...asked], first, last)
    })
    const batch = { asked, answers }
    waiting.set(key, batch)
    return batch
  }

  return async function read(one: Asked, from: WallClock, to = from): Promise<Answer | undefined> {
    const [first, last] = [startOfDay(from), startOfDay(to)]
    const key = `${first.getTime()} ${last.getTime()}`
    const batch = waiting.get(key) ?? start(key, first, last)
    batch.asked.add(one)
    return (await batch.answers)(one)
  }
}
