import { RESERVATION_TYPE_FLAGS } from '@/core/codes'
import type { Instant } from '@/core/dates/clocks'
import type { FastLocation } from '@/core/places/fastLocation'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import type { DayClock } from './dayClock'
import type { LaneEvent } from './lanes'

/** A reservation on one lane. It has a block for each of its places and their linked rooms. */
export interface ReservationBlock extends LaneEvent {
  reservation: ReservationOccurrence
  /** On a linked room: the id of the place that is actually booked. */
  joined: number | undefined
}

/** The data that blocks are computed from. */
export interface BlockGround {
  clock: DayClock
  place: (id: number) => Pick<FastLocation, 'p' | 'c'> | undefined
  service: (id: number) => { preparationTime?: number; cleanupTime?: number } | undefined
  /** The rooms that a combined room is made of, and for each of these the combined ones. */
  linked: ReadonlyMap<number, readonly number[]>
}

/**
 * Identifies an occurrence. The id isn't enough: a series may occur twice a day, and external
 * reservations may have none.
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

/** The reservation's lanes. A linked room maps to the booked place, a booked place to undefined. */
export function placesOf(
  { locations }: ReservationOccurrence,
  linked: BlockGround['linked'],
): Map<number, number | undefined> {
  // Copy the reactive array once instead of tracking each index: a day has thousands of reservations.
  const own = locations.concat()
  const places = new Map<number, number | undefined>()
  for (const place of own) places.set(Number(place), undefined)
  // A combined room blocks its parts, and a part blocks the combined room.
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
      // A combined room may list itself.
      if (!room || room === id) continue
      link(id, room)
      link(room, id)
    }
  }
  return linked
}

/** Preparation and clean-up minutes: the maximum of the reservation, its places and its services. */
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

export function timesOf(reservation: ReservationOccurrence) {
  return { start: startOf(reservation), end: endOf(reservation) }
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
