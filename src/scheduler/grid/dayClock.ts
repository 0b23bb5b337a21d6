import type { Instant, WallClock } from '@/core/dates/clocks'
import { readZoneClock } from '@/core/dates/dates'

const MINUTE = 60_000
const DAY = 1440 * MINUTE

/** Converts between instants and wall-clock minutes of one day in a time zone. 1440 is the day's end. */
export interface DayClock {
  /** Below 0 or above 1440 on other days. */
  minuteOf: (instant: Instant) => number
  instantAt: (minute: number) => Instant
}

export function dayClock(day: WallClock, zone: string): DayClock {
  const midnight = Date.UTC(day.getFullYear(), day.getMonth(), day.getDate())
  // Without a daylight saving change nearby, one offset serves all of the thousands of conversions.
  const [earliest, latest] = [midnight - 2 * DAY, midnight + 3 * DAY]
  const ahead = readZoneClock(earliest, zone) - earliest
  const isSteady = readZoneClock(latest, zone) - latest === ahead
  const read = (instant: number) =>
    isSteady && instant >= earliest && instant <= latest
      ? Math.floor(instant / MINUTE) * MINUTE + ahead
      : readZoneClock(instant, zone)

  return {
    minuteOf: (instant) => (read(instant.getTime()) - midnight) / MINUTE,
    instantAt(minute) {
      const reading = midnight + minute * MINUTE
      // The candidates by the zone's offsets before and after a daylight saving change.
      const [before, after] = [reading - DAY, reading + DAY].map(
        (time) => reading + time - read(time),
      )
      const found = [before, after].filter((instant) => read(instant) === reading)
      // An ambiguous time resolves to the earlier instant, a skipped one to after the change.
      return new Date(found.length ? Math.min(...found) : before)
    },
  }
}
