import { addDays } from '@/core/dates/calendar'
import type { WallClock } from '@/core/dates/clocks'
import { WORKING_TIME_SETTING_KEYS } from '@/core/formCodes'
import type { LocationSetting } from '@/core/records/places/location'
import { dayClock, type DayClock } from './dayClock'
import type { Span } from './lanes'

export interface HoursGround {
  day: WallClock
  /** The grid's clock. */
  clock: DayClock
  /** The default for places without their own hours, such as "08:00:00". */
  startofday: string
  endofday: string
  /** The IANA name of a place's zone; without a code, that of the grid. */
  zoneOf: (code?: string) => string
}

interface Place {
  settings?: readonly LocationSetting[]
}

const DAY = 1440

/** A place's closed spans on the shown day. Cached, since many places have the same hours. */
export function closedHours(ground: HoursGround): (place: Place) => readonly Span[] {
  const known = new Map<string, readonly Span[]>()
  return (place) => {
    const hours = hoursOf(place, ground)
    const key = Object.values(hours).join()
    const closed = known.get(key) ?? closedSpans(hours, ground)
    known.set(key, closed)
    return closed
  }
}

/** From the first opening to the last closing of the places, whatever weekday it is. */
export function openHours(places: readonly Place[], ground: HoursGround): Span {
  const spans = new Map(
    places.map((place) => {
      const hours = hoursOf(place, ground)
      return [Object.values(hours).join(), openSpan(hours, ground, 0)] as const
    }),
  )
  if (!spans.size) return [0, DAY]
  const whole = [...spans.values()].map(([from, to]): Span =>
    from < 0 || to > DAY ? [0, DAY] : [from, to],
  )
  return [Math.min(...whole.map(([from]) => from)), Math.max(...whole.map(([, to]) => to))]
}

function hoursOf({ settings }: Place, { startofday, endofday, zoneOf }: HoursGround) {
  const { START_OF_DAY, END_OF_DAY, WORKING_DAYS, TIMEZONE } = WORKING_TIME_SETTING_KEYS
  const setting = (key: string) => settings?.find(({ id }) => id === key)?.value
  return {
    start: minuteOf(setting(START_OF_DAY) || startofday),
    end: minuteOf(setting(END_OF_DAY) || endofday),
    /** A bit mask, Sunday first. The default is every day. */
    weekdays: Number(setting(WORKING_DAYS)) || 127,
    zone: zoneOf(setting(TIMEZONE)),
  }
}

type Hours = ReturnType<typeof hoursOf>

/** The opening hours of the place's local day `shift` days away, in minutes of the shown day. */
function openSpan({ start, end, zone }: Hours, { day, clock }: HoursGround, shift: number): Span {
  const own = dayClock(addDays(day, shift), zone)
  // Some places are open past midnight.
  const last = end > start ? end : end + DAY
  return [clock.minuteOf(own.instantAt(start)), clock.minuteOf(own.instantAt(last))]
}

function closedSpans(hours: Hours, ground: HoursGround): readonly Span[] {
  // In another time zone, the previous and the next local day may overlap the shown one.
  const open = [-1, 0, 1]
    .filter((shift) => hours.weekdays & (1 << addDays(ground.day, shift).getDay()))
    .map((shift) => openSpan(hours, ground, shift))
  const ends = [0, ...open.map(([, to]) => to)]
  const starts = [...open.map(([from]) => from), DAY]
  return ends
    .map((end, index): Span => [Math.max(0, end), Math.min(DAY, starts[index] ?? DAY)])
    .filter(([from, to]) => from < to)
}

function minuteOf(time: string) {
  const [hour = 0, minute = 0] = time.split(':').map(Number)
  return hour * 60 + minute
}
