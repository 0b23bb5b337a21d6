import { startOfDay } from '@/core/dates/calendar'
import type { WallClock } from '@/core/dates/clocks'

/** How long a read waits for company, in milliseconds. */
const WAIT = 20

/**
 * Gathers questions about single people or groups, such as those in a list that is being drawn, into
 * one request for each span of days. `load` answers with a way to look each of them up.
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
