/**
 * The server sends wall-clock times, written as if they were UTC. Here a `Date` holds that
 * wall-clock time in its local fields, whatever zone the device is in. For true instants, call the
 * same functions with `utc` set.
 */

import type { Instant, WallClock } from './clocks'
import { MIN_DATE } from '../codes'

/** What the server reads as "no date" in its older endpoints. */
const EMPTY_WIRE_DATE = '/Date(0)/'
const MIN_INSTANT = Date.parse(MIN_DATE)
const DAY = 86_400_000

/** The local fields of a date, read as if they were UTC. */
export function localAsUtc(date: Date): number {
  const instant = new Date(0)
  instant.setUTCFullYear(date.getFullYear(), date.getMonth(), date.getDate())
  return instant.setUTCHours(
    date.getHours(),
    date.getMinutes(),
    date.getSeconds(),
    date.getMilliseconds(),
  )
}

/**
 * The date whose local fields read as the UTC fields of the instant. Adding the device's offset
 * instead would be an hour off around the nights in which its clocks change.
 */
function utcAsLocal(instant: number): Date {
  const utc = new Date(instant)
  const local = new Date(
    utc.getUTCFullYear(),
    utc.getUTCMonth(),
    utc.getUTCDate(),
    utc.getUTCHours(),
    utc.getUTCMinutes(),
    utc.getUTCSeconds(),
    utc.getUTCMilliseconds(),
  )
  // The constructor takes the years 0 to 99 for 1900 to 1999.
  if (utc.getUTCFullYear() < 100) local.setFullYear(utc.getUTCFullYear())
  return local
}

/** A date for the older endpoints: "/Date(1709283600000)/". Empty and unreadable ones give 0. */
export function convertDateToASPNET(value: Date | string | null | undefined, utc = false): string {
  if (typeof value === 'string' && value.startsWith('/Date(')) return value
  const date = typeof value === 'string' ? new Date(value) : value
  if (!(date instanceof Date) || Number.isNaN(date.getTime())) return EMPTY_WIRE_DATE
  // An empty date ends up as a `Date` in early 1970 after the client's conversions.
  if (date === value && date <= new Date(1970, 1, 3)) return EMPTY_WIRE_DATE
  return `/Date(${utc ? date.getTime() : localAsUtc(date)})/`
}

/** Reads "/Date(1709283600000+0100)/": only the first number counts. */
export function convertASPNETtoDate(value: string | Date, utc = false): Date {
  if (value instanceof Date) return value
  const instant = Number(/-?\d+/.exec(value)?.[0] ?? Number.NaN)
  return utc ? new Date(instant) : utcAsLocal(instant)
}

/** Parses an ISO string from the newer endpoints; other values are returned unchanged. */
export function parseServerDate(value: string | Date, utc?: boolean): Date
export function parseServerDate<T>(value: T, utc?: boolean): Exclude<T, string> | Date
export function parseServerDate(value: unknown, utc = false): unknown {
  if (typeof value !== 'string') return value
  const instant = Date.parse(value)
  return utc ? new Date(instant) : utcAsLocal(instant)
}

/** An ISO text for the newer endpoints. */
export function toServerIsoString(date: Date, utc = false): string {
  if (date.getTime() === MIN_INSTANT) return MIN_DATE
  return (utc ? date : new Date(localAsUtc(date))).toISOString()
}

const zoneClocks = new Map<string | undefined, Intl.DateTimeFormat>()
/** Cache of `readZoneClock`, by zone and minute: a day's reservations share many times. */
const readings = new Map<string, number>()

/** What the zone's clock shows at an instant, to the minute, as if it were UTC. */
export function readZoneClock(instant: number, zone?: string): number {
  const key = `${zone} ${wholeMinutes(instant)}`
  const known = readings.get(key) ?? formatZoneClock(instant, zone)
  // Limit the cache, which would otherwise grow as the user pages through dates.
  if (readings.size > 10_000) readings.clear()
  readings.set(key, known)
  return known
}

function formatZoneClock(instant: number, zone?: string): number {
  let clock = zoneClocks.get(zone)
  if (!clock) {
    clock = new Intl.DateTimeFormat('en-GB', {
      timeZone: zone,
      hourCycle: 'h23',
      year: 'numeric',
      month: '2-digit',
      day: '2-digit',
      hour: '2-digit',
      minute: '2-digit',
    })
    zoneClocks.set(zone, clock)
  }
  const [day = 0, month = 0, year = 0, hour, minute] = clock
    .format(instant)
    .split(/\D+/)
    .map(Number)
  return Date.UTC(year, month - 1, day, hour, minute)
}

function wholeMinutes(instant: number): number {
  return Math.floor(instant / 60_000) * 60_000
}

/**
 * Converts a wall-clock time in `zone` to an instant. In the hour that daylight saving repeats, it
 * picks the instant nearer to `about`, by default the earlier one. A time that the zone skips is
 * returned unchanged.
 */
export function zonedWallClockToUtc(
  wallClock: WallClock,
  zone: string,
  about = -Infinity,
): Instant {
  const reading = localAsUtc(wallClock)
  const offsetAt = (instant: number) => readZoneClock(instant, zone) - wholeMinutes(instant)
  const before = offsetAt(reading - DAY)
  const after = offsetAt(reading + DAY)
  const [first, last = first] = [Math.max(before, after), Math.min(before, after)]
    .map((offset) => reading - offset)
    .filter((instant) => readZoneClock(instant, zone) === wholeMinutes(reading))
  if (first === undefined || last === undefined) return wallClock as Date
  return new Date(about > (first + last) / 2 ? last : first)
}

/**
 * Like `zonedWallClockToUtc`, but a time that the zone skips uses the offset from before the
 * change, so that a day without a midnight begins at 01:00.
 */
export function instantInZone(wallClock: WallClock, zone: string): Instant {
  const reading = localAsUtc(wallClock)
  const instant = zonedWallClockToUtc(wallClock, zone)
  if (readZoneClock(instant.getTime(), zone) === wholeMinutes(reading)) return instant
  const dayBefore = wholeMinutes(reading) - DAY
  return new Date(reading - (readZoneClock(dayBefore, zone) - dayBefore))
}

/** A date whose local fields show what the zone's clock shows at the instant, to the minute. */
export function toZoneWallClock(date: Instant, zone: string): WallClock {
  return date ? utcAsLocal(readZoneClock(date.getTime(), zone)) : new Date(Number.NaN)
}

/** Whether the wall clock is what the zone's clock shows at the instant. Empty dates never are. */
export function isReadingOf(wallClock: WallClock, instant: Instant, zone: string): boolean {
  return instant.getTime() > DAY && toZoneWallClock(instant, zone).getTime() === wallClock.getTime()
}

/**
 * Returns `known` if it still matches `wallClock`, and converts otherwise. `known` is safer: in an
 * hour that the device's zone skips, `wallClock` is an hour off.
 */
export function instantOf(wallClock: WallClock, zone: string, known: Instant | null): Instant {
  return known && isReadingOf(wallClock, known, zone) ? known : zonedWallClockToUtc(wallClock, zone)
}

interface ZonedReservation {
  startdate: Date
  enddate: Date
  earliestcheckin?: Date | null
  occurrencedate?: Date | '' | null
  utcstartdate?: Date | null
  utcenddate?: Date | null
  utcearliestcheckin?: Date | null
  utcoccurrencedate?: Date | null
  reservationrecurrence?: { endby?: Date | null; utcendby?: Date } | null
  orders?: { servingtimedate?: Date | null; utcservingtimedate?: Date | null }[]
}

/** Turns a reservation that was read as true instants into wall clocks, and keeps the instants. */
export function adjustReservationToTimezone<T extends ZonedReservation>(
  reservation: T,
  zone: string,
): T {
  const { startdate, enddate, earliestcheckin, occurrencedate } = reservation
  const recurrence = reservation.reservationrecurrence
  reservation.utcstartdate = new Date(startdate)
  reservation.utcenddate = new Date(enddate)
  reservation.startdate = toZoneWallClock(startdate, zone)
  reservation.enddate = toZoneWallClock(enddate, zone)
  if (earliestcheckin) {
    reservation.utcearliestcheckin = new Date(earliestcheckin)
    reservation.earliestcheckin = toZoneWallClock(earliestcheckin, zone)
  }
  if (recurrence?.endby) {
    recurrence.utcendby = new Date(recurrence.endby)
    recurrence.endby = toZoneWallClock(recurrence.endby, zone)
  }
  if (occurrencedate) {
    reservation.utcoccurrencedate = new Date(occurrencedate)
    // The empty date means "the whole series" and must not be converted.
    if (occurrencedate.getTime() !== MIN_INSTANT)
      reservation.occurrencedate = toZoneWallClock(occurrencedate, zone)
  }
  for (const order of reservation.orders ?? []) {
    if (!order.servingtimedate) continue
    order.utcservingtimedate = new Date(order.servingtimedate)
    order.servingtimedate = toZoneWallClock(order.servingtimedate, zone)
  }
  return reservation
}
