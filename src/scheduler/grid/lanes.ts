/** What the grid draws. All times are minutes of the shown day; a lane's events may reach beyond it. */

export type Span = readonly [from: number, to: number]

/** Only a lane that is ready shows free time: any other would promise what nobody knows. */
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
  /** How long the lane is taken before and after. */
  before: number
  after: number
}

/** What is being chosen or moved, until it is let go. */
export interface Draft<Event extends LaneEvent = LaneEvent> {
  /** Free time is chosen; an event is moved, or pulled at one of its ends. */
  kind: 'choose' | 'move' | 'start' | 'end'
  event?: Event
  /** The lane's id. */
  lane: number
  start: number
  end: number
}

/** What a menu is asked for: an event, or free time. */
export interface MenuRequest<Event extends LaneEvent = LaneEvent> {
  event?: Event
  lane: number
  start: number
  end: number
  /** On the screen. */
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

/** Where two events of one lane are at the same time they share its width. */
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
