import type { WallClock } from '@/core/dates/clocks'
import { minutesBetween, plusMinutes } from '@/core/dates/wallMinutes'
import { readTimeText, type TimeFormat } from '@/forms/dates/timeText'
import { FIELD_TYPE, type FieldType } from '@/forms/dates/typing/fieldType'

export interface Times {
  start: WallClock
  end: WallClock
}

/**
 * The times after somebody has changed one of the four fields. A new start keeps the duration;
 * a new end moves the start only if the start would no longer be before it.
 */
export function movedTimes({ start, end }: Times, field: FieldType, value: WallClock): Times {
  const minutes = minutesBetween(start, end)
  if (field === FIELD_TYPE.startDate || field === FIELD_TYPE.startTime) {
    const moved = field === FIELD_TYPE.startDate ? onDay(value, start) : value
    return { start: moved, end: plusMinutes(moved, minutes) }
  }
  const moved = field === FIELD_TYPE.endDate ? onDay(value, end) : value
  return { start: start < moved ? start : plusMinutes(moved, -minutes), end: moved }
}

/** The same for what the fields report: a day, or a time as it was typed. */
export function timesWith(
  times: Times,
  field: FieldType,
  value: WallClock | string,
  format: TimeFormat,
): Times {
  if (typeof value !== 'string') return movedTimes(times, field, value)
  const { hour, minute } = readTimeText(value, format)
  const day = field === FIELD_TYPE.endTime ? times.end : times.start
  return movedTimes(times, field, new Date(new Date(day).setHours(hour, minute, 0, 0)))
}

function onDay(day: WallClock, time: WallClock): WallClock {
  return new Date(new Date(day).setHours(time.getHours(), time.getMinutes(), 0, 0))
}
