import type { WallClock } from '@/core/dates/clocks'
import { instantInZone, toZoneWallClock } from '@/core/dates/dates'
import { zoneOfCode } from '@/core/dates/personZone'

export interface MeetingTime {
  startDate: WallClock
  endDate: WallClock
  /** The server's code of the zone whose clock shows these times; by default the user's own. */
  timezone?: string | null
}

/**
 * The same time on another zone's clock, by default the user's own: the server goes by that one
 * where a request names no zone, as those for calendars and free floors.
 */
export function onClockOf(time: MeetingTime, timezone?: string): MeetingTime {
  const [from, to] = [zoneOfCode(time.timezone), zoneOfCode(timezone)]
  const read = (date: WallClock) =>
    from === to ? date : toZoneWallClock(instantInZone(date, from), to)
  return { startDate: read(time.startDate), endDate: read(time.endDate), timezone }
}
