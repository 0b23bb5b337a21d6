import { splitBitmask } from '@/core/bitmask'
import { WORKING_TIME_SETTING_KEYS } from '@/core/formCodes'
import { addDays } from '@/core/dates/calendar'
import type { Instant } from '@/core/dates/clocks'
import { toZoneWallClock, zonedWallClockToUtc } from '@/core/dates/dates'
import type { LocationRecord } from '@/core/records/places/location'

/** The user's working hours, the fallback for a place without its own. */
interface PersonalHours {
  /** "08:00:00" */
  startofday: string
  endofday: string
  /** A bitmask; the lowest bit is Sunday. */
  workingdays: number
}

export interface WorkingTime {
  /** The working hours of the moment's day, or the previous day's if these are still running. */
  start: Instant
  end: Instant
  /** The working days, 0 Sunday to 6 Saturday. */
  weekdays: number[]
  isWorkingDay: boolean
  isWithin: boolean
}

/** A place's working hours and days, in its own time zone. */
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
