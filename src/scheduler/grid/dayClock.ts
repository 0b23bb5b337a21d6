import type { Instant, WallClock } from '@/core/dates/clocks'
import { readZoneClock } from '@/core/dates/dates'

const MINUTE = 60_000
const DAY = 1440 * MINUTE

/** The clock of a zone on one day, in minutes since midnight as it shows them: 1440 is the end. */
export interface DayClock {
  /** Below 0 or above 1440 on other days. */
  minuteOf: (instant: Instant) => number
  instantAt: (minute: number) => Instant
}

export function dayClock(day: WallClock, zone: string): DayClock {
  const midnight = Date.UTC(day.getFullYear(), day.getMonth(), day.getDate())
  // Most days no clock is changed. Then one difference serves the thousands of times that are asked for.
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
      // Either side of a change of the clocks. The zone is ahead by as much.
      const [before, after] = [reading - DAY, reading + DAY].map(
        (time) => reading + time - read(time),
      )
      const found = [before, after].filter((instant) => read(instant) === reading)
      // A time that comes twice is the first of the two, one that is skipped comes after the change.
      return new Date(found.length ? Math.min(...found) : before)
    },
  }
}
