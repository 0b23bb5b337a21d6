import { addDays } from '@/core/dates/calendar'

/** Milliseconds to wait for more days before sending the batch. */
const WAIT = 20
/** The longest span that the server is asked for at once. */
export const DAYS_AT_ONCE = 30

/**
 * Batches loads of single days, such as those of a week view, into one request for their date
 * range. A long range is split into several requests, which resolve independently. Days are
 * identified by the timestamp of their midnight.
 */
export function gatheredDays<Row>(
  readSpan: (first: Date, last: Date) => Promise<Row[]>,
  dayOf: (row: Row) => number,
) {
  let waiting = new Set<number>()
  let sent: Promise<Map<number, Promise<Row[]>>> | undefined

  async function read(day: number): Promise<Row | null> {
    waiting.add(day)
    sent ??= new Promise((resolve) => setTimeout(resolve, WAIT)).then(send)
    const rows = await (await sent).get(day)
    return rows?.find((row) => dayOf(row) === day) ?? null
  }

  function send() {
    let left = [...waiting].toSorted((a, b) => a - b)
    waiting = new Set()
    sent = undefined

    const answers = new Map<number, Promise<Row[]>>()
    while (left[0] !== undefined) {
      const first = new Date(left[0])
      const end = addDays(first, DAYS_AT_ONCE).getTime()
      const span = left.filter((day) => day < end)
      const rows = readSpan(first, new Date(Math.max(...span)))
      for (const day of span) answers.set(day, rows)
      left = left.slice(span.length)
    }
    return answers
  }

  return read
}
