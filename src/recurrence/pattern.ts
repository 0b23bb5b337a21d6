import { RECURRENCE_PATTERNS, RECURRENCE_RANGES, RECURRENCE_TYPES } from '@/core/codes'
import { addDays, addMonthsClamped, isDayBefore, startOfDay } from '@/core/dates/calendar'
import type { ReservationRecurrence } from '@/core/records/reservations/recurrence'
import { latinDigits } from '@/forms/dates/typing/latinDigits'

const { NONE, DAILY, WEEKLY, MONTHLY, YEARLY } = RECURRENCE_TYPES

/** The recurrence types, in the order of their tabs. */
export const repeatTypes = [
  { type: NONE, name: 'RecurrenceType.none' },
  { type: DAILY, name: 'RecurrenceType.daily' },
  { type: WEEKLY, name: 'RecurrenceType.weekly' },
  { type: MONTHLY, name: 'RecurrenceType.monthly' },
  { type: YEARLY, name: 'RecurrenceType.yearly' },
] as const
export type RepeatType = (typeof repeatTypes)[number]['type']

/** The settings remembered for each recurrence type while another tab is selected. */
export type Pattern = Pick<
  ReservationRecurrence,
  'frequency' | 'endafter' | 'endby' | 'day' | 'range' | 'pattern' | 'week' | 'weekday' | 'month'
>

export function patternOf(recurrence: ReservationRecurrence): Pattern {
  const { frequency, endafter, endby, day, range, pattern, week, weekday, month } = recurrence
  return { frequency, endafter, endby, day, range, pattern, week, weekday, month }
}

/** A series needs at least two occurrences. */
export const FEWEST_OCCURRENCES = 2

/** The default pattern: two occurrences, based on the reservation's start date. */
export function proposedPattern(type: RepeatType, start: Date): Pattern {
  return {
    frequency: 1,
    endafter: FEWEST_OCCURRENCES,
    endby: proposedEnd(type, start),
    range: RECURRENCE_RANGES.END_AFTER,
    pattern: RECURRENCE_PATTERNS.OPTION1,
    day: start.getDate(),
    week: Math.ceil(start.getDate() / 7),
    weekday: weekdayCode(type, start.getDay()),
    month: start.getMonth() + 1,
  }
}

/** The day on which the reservation takes place for the second time. */
export function proposedEnd(type: number, start: Date, frequency = 1): Date {
  const day = startOfDay(start)
  if (type === MONTHLY) return addMonthsClamped(day, frequency)
  if (type === YEARLY) return addMonthsClamped(day, 12 * frequency)
  return addDays(day, (type === WEEKLY ? 7 : 1) * frequency)
}

export function endsTooEarly({ endby }: Pick<Pattern, 'endby'>, start: Date) {
  return !endby || isDayBefore(endby, start)
}

/** Stands for any day, whatever its weekday: "the last day". */
export const ANY_DAY = 8

/** Sunday is 7 in a yearly pattern and 0 in the others; either is understood in both. */
export function weekdayCode(type: number, weekday: number) {
  if (weekday !== 0 && weekday !== 7) return weekday
  return type === YEARLY ? 7 : 0
}

/** The number of days in a month (1 to 12) of the current year. */
export function daysInMonth(month: number) {
  return new Date(new Date().getFullYear(), month, 0).getDate()
}

/** Parses typed text as an integer clamped to the bounds; invalid text gives `least`. */
export function boundedNumber(typed: string, least: number, most = Infinity) {
  const text = latinDigits(typed)
  if (Number(text) > most) return most
  return /^\d+$/.test(text) ? Math.max(Number(text), least) : least
}
