import type { Instant } from '@/core/dates/clocks'
import { zonedWallClockToUtc } from '@/core/dates/dates'

/** Today at a time such as "08:30" or "08:30:45", whose seconds are dropped. */
export function todayAtTime(text: string): Date {
  return withTimeOfDay(new Date(), new Date(`1970/01/01 ${text}`))
}

/** The day of one date at the hour and minute of another. */
export function withTimeOfDay(day: Date | number | string, time: Date): Date {
  return new Date(new Date(day).setHours(time.getHours(), time.getMinutes(), 0, 0))
}

/** The instant at which the zone's clock shows a time such as "08:30:00" on that day. */
export function utcAtTimeOfDay(day: Date, text: string, zone: string): Instant {
  const [hours = 0, minutes = 0, seconds = 0] = text.split(':').map(Number)
  return zonedWallClockToUtc(new Date(new Date(day).setHours(hours, minutes, seconds, 0)), zone)
}
