/** A span of free time; both ends are epoch milliseconds. */
export interface FreeGap {
  from: number
  to: number
}

interface Span {
  readonly utcstartdate: Date | null
  readonly utcenddate: Date | null
}

interface Options {
  /** The day's other reservations. If one is running, a gap may precede `reservations[0]`. */
  busy: readonly Span[]
  isRunning: boolean
  /** End of the working day, in milliseconds. */
  endOfDay: number
  /** The booking interval in minutes; shorter gaps can't be booked. */
  step: number
}

const MINUTE = 60_000
/** The shortest gap, in minutes. */
const SHORTEST = 10

/** The gap before the first reservation, then the one after each; every list has one or none. */
export function freeGaps(
  reservations: readonly Span[],
  { busy, isRunning, endOfDay, step }: Options,
): FreeGap[][] {
  const shortest = Math.max(SHORTEST, step) * MINUTE
  const endOf = ({ utcenddate }: Span) => utcenddate?.getTime() ?? 0
  // Of two that overlap, the one that began first may end last.
  let from = Math.max(0, ...busy.map(endOf))
  const gapUntil = (next: Span | undefined) => {
    const to = next ? (next.utcstartdate?.getTime() ?? 0) : endOfDay
    return to - from >= shortest ? [{ from, to }] : []
  }
  return [
    isRunning ? gapUntil(reservations[0]) : [],
    ...reservations.map((reservation, index) => {
      from = Math.max(from, endOf(reservation))
      return gapUntil(reservations[index + 1])
    }),
  ]
}
