/*
 * Walks through the busy times in order of their start and fills each gap before them, then the
 * rest of the day. `until` marks how far the day is covered; `fillTo` and the loop both move it
 * forward.
 */
import type { Instant } from '@/core/dates/clocks'

interface Span {
  start: Instant
  end: Instant
}

export type Segment<Busy extends Span> =
  (Span & { kind: 'free' | 'outOfHours' }) | (Span & { kind: 'busy'; busy: Busy })

/** Splits a place's day into busy, free and out-of-hours segments. Busy ones may overlap. */
export function daySegments<Busy extends Span>(
  busyTimes: readonly Busy[],
  hours: Span,
  wanted?: Span,
): Segment<Busy>[] {
  const busy = busyTimes.toSorted((a, b) => a.start.getTime() - b.start.getTime())
  const all: Span[] = [hours, ...busy, ...(wanted ? [wanted] : [])]
  const last = latest(all.map(({ end }) => end))
  let until = all.reduce((first, { start }) => (start < first ? start : first), hours.start)

  const segments: Segment<Busy>[] = []
  // Cuts the gap up to `next` where the hours begin and end. With hours 8–17, `until` at 8 and
  // `next` at 19, it adds free to 17 and out of hours to 19.
  function fillTo(next: Instant) {
    for (const end of [hours.start, hours.end, next]) {
      if (end <= until || end > next) continue
      const isOpen = until >= hours.start && until < hours.end
      segments.push({ kind: isOpen ? 'free' : 'outOfHours', start: until, end })
      until = end
    }
  }
  for (const time of busy) {
    fillTo(time.start)
    segments.push({ kind: 'busy', start: time.start, end: time.end, busy: time })
    // A busy time within an earlier, longer one must not move `until` back, or covered time would
    // be filled again as free.
    until = latest([until, time.end])
  }
  fillTo(last)
  return segments
}

function latest(moments: readonly Instant[]) {
  return moments.reduce((latest, moment) => (moment > latest ? moment : latest))
}
