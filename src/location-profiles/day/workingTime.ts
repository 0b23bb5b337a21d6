import { splitBitmask } from '@/core/bitmask'
import { WORKING_TIME_SETTING_KEYS } from '@/core/formCodes'
import { addDays } from '@/core/dates/calendar'
import type { Instant } from '@/core/dates/clocks'
import { toZoneWallClock, zonedWallClockToUtc } from '@/core/dates/dates'
import type { LocationRecord } from '@/core/records/places/location'

/** What holds where a place has no hours of its own. */
interface PersonalHours {
  /** "08:00:00" */
  startofday: string
  endofday: string
  /** Bits, from Sunday. */
  workingdays: number
}

export interface WorkingTime {
  /** The working hours around the moment; those of the day before where they run past midnight. */
  start: Instant
  end: Instant
  /** From Sunday, 0. */
  weekdays: number[]
  isWorkingDay: boolean
  isWithin: boolean
}

/** When a place is in use, by the clock of its own zone. */
export function workingTime(
  { settings }: Pick<LocationRecord, 'settings'>,
  moment: Instant,
  zone: string,
  user: PersonalHours,
): WorkingTime {
  const { START_OF_DAY, END_OF_DAY, WORKING_DAYS } = WORKING_TIME_SETTING_KEYS
  const setting = (key: string) => settings?.find(({ id }) => id === key)?.value

  const clock = toZoneWallClock(moment, zone)
  let start = atTime(clock, setting(START_OF_DAY) || user.startofday)
  let end = atTime(clock, setting(END_OF_DAY) || user.endofday)
  if (start >= end) {
    if (clock < end) start = addDays(start, -1)
    else end = addDays(end, 1)
  }

  const weekdays = splitBitmask(Number(setting(WORKING_DAYS) || user.workingdays), 7).map(Math.log2)
  const isWorkingDay = weekdays.includes(start.getDay())
  return {
    start: zonedWallClockToUtc(start, zone),
    end: zonedWallClockToUtc(end, zone),
    weekdays,
    isWorkingDay,
    isWithin: isWorkingDay && start <= clock && clock < end,
  }
}

function atTime(day: Date, time: string) {
  const [hour = 0, minute = 0] = time.split(':').map(Number)
  return new Date(day.getFullYear(), day.getMonth(), day.getDate(), hour, minute)
}
