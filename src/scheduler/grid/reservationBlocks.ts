import { RESERVATION_TYPE_FLAGS } from '@/core/codes'
import type { Instant } from '@/core/dates/clocks'
import type { FastLocation } from '@/core/places/fastLocation'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import type { DayClock } from './dayClock'
import type { LaneEvent } from './lanes'

/** A reservation where it stands on the grid: once on each of its places, and on what these are joined of. */
export interface ReservationBlock extends LaneEvent {
  reservation: ReservationOccurrence
  /** The booked place, when this one is only taken along with it. */
  joined: number | undefined
}

/** What blocks are reckoned from. */
export interface BlockGround {
  clock: DayClock
  place: (id: number) => Pick<FastLocation, 'p' | 'c'> | undefined
  service: (id: number) => { preparationTime?: number; cleanupTime?: number } | undefined
  /** The rooms that a combined room is made of, and for each of these the combined ones. */
  linked: ReadonlyMap<number, readonly number[]>
}

/**
 * The same for all that a reservation is drawn as. One series may be there twice on a day, and what
 * is booked elsewhere may have no id at all.
 */
export function reservationKey(reservation: ReservationOccurrence): string {
  const { id, utcoccurrencedate, occurrencedate, reservationtype } = reservation
  const occurrence = utcoccurrencedate ?? occurrencedate
  if (id) return `${id} ${occurrence ? occurrence.getTime() : ''}`
  const isExternal = reservationtype & RESERVATION_TYPE_FLAGS.EXTERNAL
  return isExternal
    ? `external ${startOf(reservation).getTime()} ${reservation.locations}`
    : 'draft'
}

/** Where the reservation stands; joined rooms lead to the booked one. */
export function placesOf(
  { locations }: ReservationOccurrence,
  linked: BlockGround['linked'],
): Map<number, number | undefined> {
  // Reads the list once, however many watch it: a day has thousands of them.
  const own = locations.concat()
  const places = new Map<number, number | undefined>()
  for (const place of own) places.set(Number(place), undefined)
  // Half a room is taken with the whole one, and no whole one is free without its halves.
  if (linked.size) {
    for (const place of own) {
      for (const room of linked.get(Number(place)) ?? [])
        if (!places.has(room)) places.set(room, Number(place))
    }
  }
  return places
}

export function blocksOf(
  reservation: ReservationOccurrence,
  ground: BlockGround,
): ReservationBlock[] {
  const { clock, linked } = ground
  const times = {
    start: clock.minuteOf(startOf(reservation)),
    // Whole days end a second before midnight.
    end: clock.minuteOf(new Date(endOf(reservation).getTime() + 59_999)),
    ...workTimes(reservation, ground),
  }
  const key = reservationKey(reservation)
  return Array.from(placesOf(reservation, linked), ([lane, joined]) => ({
    key: `${key} ${lane}`,
    lane,
    joined,
    reservation,
    ...times,
  }))
}

export function linkedRooms(
  places: readonly Pick<FastLocation, 'id' | 'fieldsValues'>[],
  combinedField: number | undefined,
) {
  const linked = new Map<number, number[]>()
  const link = (from: number, to: number) => {
    const known = linked.get(from) ?? []
    if (!known.includes(to)) linked.set(from, [...known, to])
  }
  if (combinedField === undefined) return linked
  for (const { id, fieldsValues } of places) {
    const rooms = fieldsValues[combinedField]
    for (const room of Array.isArray(rooms) ? rooms.map(Number) : []) {
      // Some list themselves as well.
      if (!room || room === id) continue
      link(id, room)
      link(room, id)
    }
  }
  return linked
}

/** The longest that the reservation, one of its places or one of its services takes before and after. */
export function workTimes(
  reservation: ReservationOccurrence,
  { place, service }: Pick<BlockGround, 'place' | 'service'>,
) {
  const { custompreparationtime, customcleanuptime, locations, services } = reservation
  const places = locations.map(place)
  const ordered = services.map(service)
  return {
    before: Math.max(
      custompreparationtime || 0,
      ...places.map((each) => each?.p ?? 0),
      ...ordered.map((each) => each?.preparationTime ?? 0),
    ),
    after: Math.max(
      customcleanuptime || 0,
      ...places.map((each) => each?.c ?? 0),
      ...ordered.map((each) => each?.cleanupTime ?? 0),
    ),
  }
}

/** The times that it would have from another start, with the same length. */
export function timesFrom(start: Instant, reservation: ReservationOccurrence) {
  const length = endOf(reservation).getTime() - startOf(reservation).getTime()
  return { start, end: new Date(start.getTime() + length) }
}

function startOf({ utcstartdate, startdate }: ReservationOccurrence): Date {
  return utcstartdate ?? startdate
}

function endOf({ utcenddate, enddate }: ReservationOccurrence): Date {
  return utcenddate ?? enddate
}
