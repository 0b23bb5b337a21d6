/*
 * Works out on which days a reservation repeats and describes the pattern in English. The
 * calculation walks day by day from the start and asks for each day whether the pattern matches,
 * while the description reads the same fields without computing days. Days are wall-clock
 * midnights held as UTC milliseconds, so each one is exactly 24 hours long and the UTC date
 * methods give the right calendar day.
 */
import { RECURRENCE_PATTERNS, RECURRENCE_RANGES, RECURRENCE_TYPES } from '@/core/codes'
import { DAY, startOfDay, weekdayOf } from '../dates'

/** How a reservation repeats, in the server's fields. Days are midnights of the reservation's zone. */
export interface Recurrence {
  recurrencetype: number
  /**
   * OPTION2 selects the second way of each form: weekdays only for daily, "the second Sunday" for
   * monthly and yearly. Other values mean the first way.
   */
  pattern: number
  frequency: number
  day: number
  /**
   * Counts 1 to 4 from the start of the month; 5 means the last.
   */
  week: number
  /**
   * Sunday may be 0 or 7, and 8 stands for any day.
   */
  weekday: number
  month: number
  /** Bits of the weekdays, Sunday first. */
  repeaton: number
  range: number
  /**
   * Read only if `range` is END_BY, just as `endafter` is only for END_AFTER.
   */
  endby: number
  endafter: number
  /**
   * Matters for weekly patterns with a frequency above 1, where it decides which days share a
   * week.
   */
  firstdayofweek: number
}

export const once: Recurrence = {
  recurrencetype: RECURRENCE_TYPES.NONE,
  pattern: RECURRENCE_PATTERNS.OPTION1,
  frequency: 1,
  day: 1,
  week: 1,
  weekday: 1,
  month: 1,
  repeaton: 0,
  range: RECURRENCE_RANGES.NO_END,
  endby: 0,
  endafter: 0,
  firstdayofweek: 1,
}

export function isSeries({ recurrencetype }: Recurrence) {
  return recurrencetype >= RECURRENCE_TYPES.DAILY && recurrencetype <= RECURRENCE_TYPES.YEARLY
}

/** The days on which a reservation takes place, from its first one up to `limit`. */
export function daysOf(recurrence: Recurrence, first: number, limit: number): number[] {
  const start = startOfDay(first)
  if (!isSeries(recurrence)) return [start]
  const { range, endby, endafter } = recurrence
  // The end day itself still counts.
  const last = range === RECURRENCE_RANGES.END_BY ? Math.min(limit, startOfDay(endby)) : limit
  const count = range === RECURRENCE_RANGES.END_AFTER ? endafter : Infinity
  const days: number[] = []
  // The start day is included only if it matches: the 31st, starting on 1 June, first falls on 30
  // June.
  for (let day = start; day <= last && days.length < count; day += DAY) {
    if (fallsOn(recurrence, day, start)) days.push(day)
  }
  return days
}

function fallsOn(recurrence: Recurrence, day: number, start: number) {
  const weekday = weekdayOf(day)
  // A frequency of 0 would make the remainders NaN, and no day would match.
  const every = Math.max(1, recurrence.frequency)
  const isFirstWay = recurrence.pattern !== RECURRENCE_PATTERNS.OPTION2
  switch (recurrence.recurrencetype) {
    case RECURRENCE_TYPES.DAILY:
      return isFirstWay ? ((day - start) / DAY) % every === 0 : weekday > 0 && weekday < 6
    case RECURRENCE_TYPES.WEEKLY: {
      // Without chosen weekdays, the weekday of the start is used.
      const days = recurrence.repeaton || 1 << weekdayOf(start)
      // Both values are first days of weeks, so the division is exact. With weeks from Monday and
      // a start on Monday 1 June, Sunday 7 June is in week 0 and Monday 8 June in week 1.
      const weeks = (weekOf(day, recurrence) - weekOf(start, recurrence)) / 7
      return (days & (1 << weekday)) !== 0 && weeks % every === 0
    }
    case RECURRENCE_TYPES.MONTHLY:
      return (
        (monthOf(day) - monthOf(start)) % every === 0 && isDayOfMonth(recurrence, day, isFirstWay)
      )
    default:
      // Years are counted from the starting month, not from January. From June 2026, March 2027 is
      // 9 months away and so still in year 0.
      return (
        monthOf(day) % 12 === recurrence.month - 1 &&
        Math.floor((monthOf(day) - monthOf(start)) / 12) % every === 0 &&
        isDayOfMonth(recurrence, day, isFirstWay)
      )
  }
}

/** The first day of the week, in days since 1970. */
function weekOf(day: number, { firstdayofweek }: Recurrence) {
  // Adding 7 keeps the remainder from going negative: for a Sunday in a week from Monday, (0 - 1 +
  // 7) % 7 goes back 6 days.
  return day / DAY - ((weekdayOf(day) - firstdayofweek + 7) % 7)
}

/** Months since the year 0. */
function monthOf(day: number) {
  const date = new Date(day)
  return date.getUTCFullYear() * 12 + date.getUTCMonth()
}

function isDayOfMonth(
  { day: wanted, week, weekday }: Recurrence,
  time: number,
  isFirstWay: boolean,
) {
  const date = new Date(time)
  const day = date.getUTCDate()
  // Day 0 of the next month is the last day of this one.
  const length = new Date(Date.UTC(date.getUTCFullYear(), date.getUTCMonth() + 1, 0)).getUTCDate()
  // The 31st is the last day of a shorter month.
  if (isFirstWay) return day === Math.min(wanted, length)
  const anyDay = weekday === 8
  if (!anyDay && weekdayOf(time) !== weekday % 7) return false
  const step = anyDay ? 1 : 7
  // In June with 30 days, Sunday the 28th is the last because 28 + 7 exceeds 30, and the 21st
  // isn't. Sunday the 14th gives 14 / 7 = 2, the second.
  return week === 5 ? day + step > length : Math.ceil(day / step) === week
}

const weekdays = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday']
/**
 * The empty entry lets `week` serve as the index.
 */
const ordinals = ['', 'first', 'second', 'third', 'fourth', 'last']

/** "Every 2 weeks on Monday and Thursday, 10 times" */
export function describeRecurrence(recurrence: Recurrence) {
  // All three endings are built before one is picked. An unknown range finds none and adds
  // nothing.
  const end = {
    [RECURRENCE_RANGES.NO_END]: '',
    [RECURRENCE_RANGES.END_AFTER]: `, ${recurrence.endafter} times`,
    [RECURRENCE_RANGES.END_BY]: `, until ${formatDay(recurrence.endby)}`,
  }[recurrence.range]
  return describePattern(recurrence) + (end ?? '')
}

/** "Every 2 weeks on Monday and Thursday" */
export function describePattern(recurrence: Recurrence) {
  const { recurrencetype, day, week, weekday, month } = recurrence
  const isFirstWay = recurrence.pattern !== RECURRENCE_PATTERNS.OPTION2
  const name = weekday === 8 ? 'day' : weekdays[weekday % 7]
  const onDay = isFirstWay ? `on day ${day}` : `on the ${ordinals[week]} ${name}`
  const every = (unit: string) =>
    recurrence.frequency > 1 ? `Every ${recurrence.frequency} ${unit}s` : `Every ${unit}`
  switch (recurrencetype) {
    case RECURRENCE_TYPES.DAILY:
      return isFirstWay ? every('day') : 'Every weekday'
    case RECURRENCE_TYPES.WEEKLY: {
      const days = weekdays.filter((_, index) => recurrence.repeaton & (1 << index))
      return `${every('week')} on ${new Intl.ListFormat('en').format(days)}`
    }
    case RECURRENCE_TYPES.MONTHLY:
      return `${every('month')} ${onDay}`
    case RECURRENCE_TYPES.YEARLY:
      return `${every('year')} ${onDay} of ${monthName(month)}`
    default:
      return 'Once'
  }
}

function monthName(month: number) {
  // The year only carries the month. Formatting in UTC keeps the first of the month from slipping
  // into the month before.
  return new Date(Date.UTC(2000, month - 1)).toLocaleString('en', {
    month: 'long',
    timeZone: 'UTC',
  })
}

export function formatDay(day: number) {
  return new Date(day).toLocaleDateString('en-GB', {
    weekday: 'long',
    day: 'numeric',
    month: 'long',
    timeZone: 'UTC',
  })
}
