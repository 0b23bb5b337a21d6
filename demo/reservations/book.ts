import type { AttendeeLocation, AttendeeResponseType, AttendeeType } from '@/core/codes'
import { DAY, MINUTE, overlaps } from '../dates'
import type { Places } from '../places/places'
import type { Recurrence } from './recurrence'

/** A booking's details. The occurrences of a series share this object until one is changed. */
export interface Details {
  subject: string
  notes: string
  /** Place ids. */
  locations: number[]
  attendees: Attendee[]
  services: number[]
  categories: number[]
  orders: Order[]
  fieldvalues: Record<number, unknown>
  /** Requested minutes before and after. A place or service that needs longer overrides them. */
  preparation: number
  cleanup: number
  privacy: number
  reservationtype: number
  showtimeasfree: boolean
  approved: boolean
}

export interface Attendee {
  userid: number
  attendeetype: AttendeeType
  physicallocation: AttendeeLocation
  /** The place where this person takes part, 0 when none is named. */
  locationid: number
  responsetype: AttendeeResponseType
  directassign: boolean
  collabgroups: { collabgroupid: number; collabgrouptype: number }[]
}

export interface Order {
  serviceorderid: number
  serviceid: number
  /** Minutes after the start or before the end. */
  servingtime: number
  servingtimeoptions: number
  /** A fixed time, as an instant. */
  servingtimedate: number
  orderitems: { serviceorderitemid: number; serviceitemoptionid: number; quantity: number }[]
}

export interface Reservation {
  id: string
  /** The server's code of the zone in which it was booked. */
  zone: string
  recurrence: Recurrence
  /** The first occurrence's times by the pattern, even if it was moved or skipped. */
  first: { start: number; end: number }
  occurrences: Occurrence[]
  /** Occurrences that were deleted from the series. */
  skipped: Occurrence[]
}

/** Times are instants. */
export interface Occurrence {
  reservation: Reservation
  /** The original start, which identifies the occurrence even after a move. */
  date: number
  start: number
  end: number
  details: Details
  /** Who checked in, 0 for nobody. */
  checkedinby: number
  /** Ended early or released: the places are free again. */
  terminated: boolean
}

/** The end including clean-up, until which the occurrence can be changed. */
export function endWithCleanUp({ end, details }: Occurrence) {
  return end + details.cleanup * MINUTE
}

/** The time for which an occurrence blocks a place, preparation and clean-up included. */
export interface Hold {
  place: number
  from: number
  to: number
  occurrence: Occurrence
}

export interface Change {
  at: number
  from: number
  to: number
  people: number[]
  places: number[]
}

/** The details that determine a place's preparation and clean-up times. */
export type Effort = Pick<Details, 'preparation' | 'cleanup' | 'services'>

/** How many minutes a place and the ordered services need before and after each use. */
export type TurnaroundOf = (place: number, effort: Effort) => { before: number; after: number }

const noEffort: Effort = { preparation: 0, cleanup: 0, services: [] }

/** All reservations, indexed by place, person and day. */
export class ReservationBook {
  private readonly reservations = new Map<string, Reservation>()
  private readonly holdsByPlace = new DayIndex<Hold>()
  private readonly byPerson = new DayIndex<Occurrence>()
  private readonly byDay = new DayIndex<Occurrence>()
  private readonly changes: Change[] = []
  private lastId = 10_000

  constructor(
    private readonly places: Places,
    private readonly turnaroundOf: TurnaroundOf,
  ) {}

  nextId() {
    return String(++this.lastId)
  }

  get(id: string) {
    return this.reservations.get(id)
  }

  add(reservation: Reservation) {
    this.reservations.set(reservation.id, reservation)
    for (const occurrence of reservation.occurrences) this.enter(occurrence)
  }

  remove(reservation: Reservation) {
    this.reservations.delete(reservation.id)
    for (const occurrence of reservation.occurrences) this.strike(occurrence)
  }

  /** Takes one occurrence out of its series. */
  skip(occurrence: Occurrence) {
    const { reservation } = occurrence
    reservation.occurrences = reservation.occurrences.filter((other) => other !== occurrence)
    reservation.skipped.push(occurrence)
    this.strike(occurrence)
    if (!reservation.occurrences.length) this.reservations.delete(reservation.id)
  }

  /** Changes one occurrence, giving it its own copy of the details. */
  change(occurrence: Occurrence, change: (occurrence: Occurrence) => void) {
    this.strike(occurrence)
    occurrence.details = structuredClone(occurrence.details)
    change(occurrence)
    this.enter(occurrence)
  }

  /** The holds on any of these places between two instants, earliest first. */
  holders(places: number[], from: number, to: number): Hold[] {
    return this.holdsByPlace
      .between(places, from, to)
      .filter((hold) => overlaps(hold.from, hold.to, from, to))
      .toSorted((a, b) => a.from - b.from)
  }

  /** The occurrences of any of these people between two instants, earliest first. */
  ofPeople(people: number[], from: number, to: number) {
    return inOrder(this.byPerson.between(people, from, to), from, to)
  }

  between(from: number, to: number) {
    return inOrder(this.byDay.between([0], from, to), from, to)
  }

  /** The changes made since `since` to occurrences that overlap `from` to `to`. */
  changedSince(since: number, from: number, to: number) {
    return this.changes.filter(
      (change) => change.at >= since && overlaps(change.from, change.to, from, to),
    )
  }

  /** Which of these places are unavailable then, allowing for their preparation and clean-up. */
  taken(places: number[], from: number, to: number, exceptReservation = '') {
    const isTaken = (place: number) => {
      const { before, after } = this.turnaroundOf(place, noEffort)
      const holds = this.holders([place], from - before * MINUTE, to + after * MINUTE)
      return holds.some(({ occurrence }) => occurrence.reservation.id !== exceptReservation)
    }
    return new Set(places.filter(isTaken))
  }

  /** The first conflicting hold at each of an occurrence's places, ignoring its own reservation. */
  conflictsOf(wanted: Occurrence): Hold[] {
    return this.wantedBy(wanted).flatMap(({ place, from, to }) => {
      const holds = this.holders([place], from, to)
      return holds.find((hold) => hold.occurrence.reservation.id !== wanted.reservation.id) ?? []
    })
  }

  /** An occurrence's holds, including those on joined rooms. */
  holdsOf(occurrence: Occurrence): Hold[] {
    return this.wantedBy(occurrence).flatMap((hold) =>
      this.places.blockedWith(hold.place).map((place) => ({ ...hold, place })),
    )
  }

  private wantedBy(occurrence: Occurrence): Hold[] {
    const { details, start, end, terminated } = occurrence
    if (terminated) return []
    return details.locations.map((place) => {
      const { before, after } = this.turnaroundOf(place, details)
      return { place, from: start - before * MINUTE, to: end + after * MINUTE, occurrence }
    })
  }

  private enter(occurrence: Occurrence) {
    const { start, end, details } = occurrence
    for (const hold of this.holdsOf(occurrence)) {
      this.holdsByPlace.add(hold.place, hold.from, hold.to, hold)
    }
    for (const { userid } of details.attendees) this.byPerson.add(userid, start, end, occurrence)
    this.byDay.add(0, start, end, occurrence)
    this.note(occurrence)
  }

  private strike(occurrence: Occurrence) {
    const { start, end, details } = occurrence
    for (const { place, from, to } of this.holdsOf(occurrence)) {
      this.holdsByPlace.remove(place, from, to, (hold) => hold.occurrence === occurrence)
    }
    const isThis = (other: Occurrence) => other === occurrence
    for (const { userid } of details.attendees) this.byPerson.remove(userid, start, end, isThis)
    this.byDay.remove(0, start, end, isThis)
    this.note(occurrence)
  }

  private note({ start, end, details }: Occurrence) {
    this.changes.push({
      at: Date.now(),
      from: start,
      to: end,
      people: details.attendees.map(({ userid }) => userid),
      places: details.locations,
    })
    if (this.changes.length > 5000) this.changes.splice(0, 1000)
  }
}

function inOrder(occurrences: Occurrence[], from: number, to: number) {
  return occurrences
    .filter(({ start, end }) => overlaps(start, end, from, to))
    .toSorted((a, b) => a.start - b.start || a.end - b.end)
}

/** Indexes entries by a numeric key and by each day that they overlap. */
class DayIndex<Entry> {
  private readonly days = new Map<number, Map<number, Entry[]>>()

  add(key: number, from: number, to: number, entry: Entry) {
    let days = this.days.get(key)
    if (!days) this.days.set(key, (days = new Map()))
    for (const day of touchedDays(from, to)) {
      const entries = days.get(day)
      if (entries) entries.push(entry)
      else days.set(day, [entry])
    }
  }

  remove(key: number, from: number, to: number, isEntry: (entry: Entry) => boolean) {
    const days = this.days.get(key)
    for (const day of touchedDays(from, to)) {
      days?.set(day, days.get(day)?.filter((entry) => !isEntry(entry)) ?? [])
    }
  }

  between(keys: number[], from: number, to: number): Entry[] {
    const found = new Set<Entry>()
    for (const key of new Set(keys)) {
      const days = this.days.get(key)
      if (!days) continue
      for (const day of touchedDays(from, to)) {
        for (const entry of days.get(day) ?? []) found.add(entry)
      }
    }
    return [...found]
  }
}

function touchedDays(from: number, to: number) {
  const first = Math.floor(from / DAY)
  const last = Math.floor(Math.max(from, to - 1) / DAY)
  return Array.from({ length: last - first + 1 }, (_, index) => first + index)
}
