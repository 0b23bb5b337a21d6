/** A time at which nothing is planned; both ends in milliseconds, as of true moments. */
export interface FreeGap {
  from: number
  to: number
}

interface Span {
  readonly utcstartdate: Date | null
  readonly utcenddate: Date | null
}

interface Options {
  /** What else takes time that day; when some of it runs now, there may be a gap before the first. */
  busy: readonly Span[]
  isRunning: boolean
  /** End of the working day, in milliseconds. */
  endOfDay: number
  /** Minutes of a time step: shorter gaps can't be booked. */
  step: number
}

const MINUTE = 60_000
/** Minutes. */
const SHORTEST = 10

/** The free time before the first of some reservations, and then after each: one gap or none. */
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
