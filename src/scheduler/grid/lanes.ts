/** What the grid draws. All times are minutes of the shown day; a lane's events may reach beyond it. */

export type Span = readonly [from: number, to: number]

/** Only a ready lane shows free time, so that missing data never looks free. */
export type LaneState = 'ready' | 'loading' | 'failed'

export interface Lane {
  id: number
  name: string
  state: LaneState
  closed: readonly Span[]
}

export interface LaneEvent {
  /** Unique in the whole grid. */
  key: string
  /** The lane's id. */
  lane: number
  start: number
  end: number
  /** Preparation and clean-up time in minutes. */
  before: number
  after: number
}

/** A selection, move or resize in progress. */
export interface Draft<Event extends LaneEvent = LaneEvent> {
  /** Selecting free time, moving an event, or resizing its start or end. */
  kind: 'choose' | 'move' | 'start' | 'end'
  event?: Event
  /** The lane's id. */
  lane: number
  start: number
  end: number
}

/** The target of a context menu: an event, or free time. */
export interface MenuRequest<Event extends LaneEvent = LaneEvent> {
  event?: Event
  lane: number
  start: number
  end: number
  /** Viewport coordinates. */
  x: number
  y: number
}

/** A zone on the time axis. The last one is the zone whose minutes the grid counts. */
export interface AxisZone {
  /** An IANA name. */
  iana: string
  name: string
  title: string
}

/** An event's sub-column among overlapping events of its lane. */
export interface Share {
  place: number
  of: number
}

export function sharesOf(events: readonly LaneEvent[]): Map<string, Share> {
  const shares = new Map<string, Share>()
  let group: Share[] = []
  let ends: number[] = []
  for (const event of events.toSorted((a, b) => a.start - b.start || b.end - a.end)) {
    if (ends.every((end) => end <= event.start)) {
      group = []
      ends = []
    }
    const free = ends.findIndex((end) => end <= event.start)
    const place = free < 0 ? ends.length : free
    ends[place] = event.end
    const share = { place, of: 1 }
    group.push(share)
    for (const each of group) each.of = ends.length
    shares.set(event.key, share)
  }
  return shares
}
