/** Times are milliseconds: true instants, or wall-clock times encoded as if they were UTC. */

export const MINUTE = 60_000
export const HOUR = 60 * MINUTE
export const DAY = 24 * HOUR

export function toWire(time: number) {
  return `/Date(${time})/`
}

export function fromWire(text: string) {
  return Number(/-?\d+/.exec(text)?.[0] ?? 0)
}

export function toIso(time: number) {
  return new Date(time).toISOString()
}

/** 0 for an unreadable text and for the empty date of the year 1. */
export function fromIso(text: string) {
  const hasNoZone = /T[\d:.]+$/.test(text)
  const time = Date.parse(hasNoZone ? `${text}Z` : text)
  return time > 0 ? time : 0
}

export function startOfDay(time: number) {
  return Math.floor(time / DAY) * DAY
}

/** Sunday 0 to Saturday 6. */
export function weekdayOf(time: number) {
  return new Date(time).getUTCDay()
}

export function overlaps(from: number, to: number, otherFrom: number, otherTo: number) {
  return from < otherTo && otherFrom < to
}

/** "08:30" or "08:30:00" as milliseconds since midnight. */
export function timeOfDay(text: string) {
  const [hours = 0, minutes = 0] = text.split(':').map(Number)
  return hours * HOUR + minutes * MINUTE
}
