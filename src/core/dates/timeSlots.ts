/** The default time slot of a new booking, and helpers for comparing times of day. */

import { isDayBefore, isSameDate } from './calendar'
import { convertASPNETtoDate } from './dates'

/** Part of a day that a booking form offers, in minutes from midnight. */
export interface DayPeriod {
  startsat: number
  endsat: number
}

export interface TimeSlot {
  startTime: Date | null
  endTime: Date | null
}

const MINUTE = 60_000

/** A date on the same day at so many minutes after midnight; 1440 is the next midnight. */
function atMinutes(date: Date, minutes: number): Date {
  return new Date(date.getFullYear(), date.getMonth(), date.getDate(), 0, minutes)
}

function minutesOfDay(date: Date): number {
  return date.getHours() * 60 + date.getMinutes()
}

function readMinutes(timeOfDay: string): number {
  const [hours = 0, minutes = 0] = timeOfDay.split(':').map(Number)
  return hours * 60 + minutes
}

/** The later of the two dates; `a` if `b` is null. */
function later(a: Date, b: Date | null): Date {
  return b && b > a ? b : a
}

function plusMinutes(date: Date, minutes: number): Date {
  return new Date(date.getTime() + minutes * MINUTE)
}

/** The first step of the grid after a moment; the grid is counted from midnight. */
function nextGridMinutes(now: Date, interval: number): number {
  return (Math.floor(minutesOfDay(now) / interval) + 1) * interval
}

interface SlotOptions {
  /** End of the working day, for `allDay`. */
  endOfTheDay?: Date | null
  /** Minutes. */
  timeIntervalResolution: number
  workPeriods?: readonly DayPeriod[] | null
  formId?: number | null
  /** "08:00:00" */
  startOfDayStr: string
  allDay?: boolean
  earliestStartTime?: Date | null
  latestEndTime?: Date | null
}

export function calculateTimeSlotUtil(
  slot: TimeSlot | null,
  date: Date | null,
  now: Date,
  options: SlotOptions,
): TimeSlot {
  if (slot) return date ? slot : { startTime: null, endTime: null }

  const { timeIntervalResolution: interval, workPeriods, startOfDayStr, endOfTheDay } = options
  const day = date ?? now
  if (options.formId && workPeriods?.length) {
    return calculateTimeSlotFromWorkPeriods(
      workPeriods,
      day,
      interval,
      startOfDayStr,
      now,
      options.earliestStartTime,
      options.latestEndTime,
    )
  }

  const startOfDay = readMinutes(startOfDayStr)
  const startOfToday = atMinutes(now, startOfDay)
  let startTime = atMinutes(day, startOfDay)
  if (isSameDate(day, now) || day <= startOfToday)
    startTime = now < startOfToday ? startOfToday : getClosestTimeSegment(now, interval)
  let endTime = plusMinutes(startTime, interval)
  if (options.allDay && endOfTheDay)
    endTime = later(endTime, atMinutes(endTime, minutesOfDay(endOfTheDay)))
  return { startTime, endTime }
}

/** From the first to the last of the periods that are still ahead. */
export function calculateTimeSlotFromWorkPeriods(
  periods: readonly DayPeriod[],
  date: Date,
  interval: number,
  startOfDay: string,
  now: Date,
  earliestStart: Date | null = null,
  latestEnd: Date | null = null,
): { startTime: Date; endTime: Date } {
  const moment = later(now, earliestStart)
  const nextGridTime = atMinutes(date, nextGridMinutes(moment, interval))
  const open = periods.filter(
    ({ endsat }) =>
      periodEndTimeInTheFuture(endsat, date, moment) &&
      (!latestEnd || endsat * MINUTE <= endInMsSinceMidnight(latestEnd)),
  )

  if (!open.length) {
    const isLaterDay = isDayBefore(now, date)
    const candidate = isLaterDay ? atMinutes(date, readMinutes(startOfDay)) : nextGridTime
    const startTime = later(candidate, earliestStart)
    return { startTime, endTime: later(plusMinutes(startTime, interval), latestEnd) }
  }

  let startTime = atMinutes(date, Math.min(...open.map(({ startsat }) => startsat)))
  let endTime = atMinutes(date, Math.max(...open.map(({ endsat }) => endsat)))
  if (isSameDate(date, now) && moment > startTime)
    startTime = nextGridTime >= endTime ? now : nextGridTime
  startTime = later(startTime, earliestStart)
  if (latestEnd && latestEnd < endTime) endTime = latestEnd
  if (startTime >= endTime) endTime = plusMinutes(startTime, interval)
  return { startTime, endTime }
}

/** The periods that overlap the slot. */
export function calculateSelectedWorkPeriods<T extends DayPeriod>(
  { startTime, endTime }: TimeSlot,
  periods: readonly T[],
): T[] {
  if (!startTime || !endTime) return []
  const start = getTimeInMsSinceMidnight(startTime)
  const end = endInMsSinceMidnight(endTime)
  return periods.filter(
    ({ startsat, endsat }) => startsat * MINUTE < end && endsat * MINUTE > start,
  )
}

/** Whether the slot runs from the start of a period to the end of one; today it may start late. */
export function matchesWorkPeriodsExactly(
  { startTime, endTime }: TimeSlot,
  periods: readonly DayPeriod[],
  now: Date,
): boolean {
  if (!startTime || !endTime) return false
  const start = getTimeInMsSinceMidnight(startTime)
  const end = endInMsSinceMidnight(endTime)
  return (
    periods.some(({ endsat }) => endsat * MINUTE === end) &&
    (isSameDate(startTime, now) || periods.some(({ startsat }) => startsat * MINUTE === start))
  )
}

export function periodEndTimeInTheFuture(endsat: number, date: Date, now: Date): boolean {
  return endsat * MINUTE > getTimeInMsSinceMidnight(now) || isDayBefore(now, date)
}

export function isWorkPeriodOver(date: Date, { endsat }: DayPeriod, now: Date): boolean {
  return isSameDate(date, now)
    ? getTimeInMsSinceMidnight(now) > endsat * MINUTE
    : isDayBefore(date, now)
}

/** The gaps after busy spans, up to the end of the last span's day. */
export function calculateAvailableIntervals(
  spans: readonly { occurrenceprepstart: string; occurrencecleanupend: string }[],
): { start: Date; end: Date }[] {
  const busy = spans
    .map((span) => ({
      start: convertASPNETtoDate(span.occurrenceprepstart),
      end: convertASPNETtoDate(span.occurrencecleanupend),
    }))
    .sort((a, b) => a.start.getTime() - b.start.getTime())

  const gaps: { start: Date; end: Date }[] = []
  let busyUntil = busy[0]?.end
  for (const [index, { start, end }] of busy.entries()) {
    busyUntil = later(end, busyUntil ?? null)
    const next = busy[index + 1]?.start ?? new Date(new Date(start).setHours(23, 59, 59, 999))
    // Spans may overlap, and the last one may end after midnight.
    if (busyUntil < next) gaps.push({ start: busyUntil, end: next })
  }
  return gaps
}

/** The next multiple of `interval` minutes after `date`, counted from the start of its hour. */
export function getClosestTimeSegment(date: Date, interval: number): Date {
  const steps = Math.floor(date.getMinutes() / interval) + 1
  return new Date(new Date(date).setMinutes(steps * interval, 0, 0))
}

/** Wall-clock time, not elapsed time: daylight saving changes don't affect it. */
export function getTimeInMsSinceMidnight(date: Date): number {
  return (minutesOfDay(date) * 60 + date.getSeconds()) * 1000 + date.getMilliseconds()
}

/** The same for an end time: midnight counts as 24:00. */
function endInMsSinceMidnight(date: Date): number {
  return getTimeInMsSinceMidnight(date) || 1440 * MINUTE
}

export function recalculateEndDate(date: Date, milliseconds: number): Date {
  return new Date(date.getTime() + milliseconds)
}

export function recalculateStartDate(start: Date, end: Date, milliseconds: number): Date {
  return start < end ? start : recalculateEndDate(end, -milliseconds)
}

interface DateRange {
  lower: Date
  upper: Date
}

/** Keeps the end of a range after its start. */
export function nextRangeUpper({ lower, upper }: DateRange, milliseconds: number): Date {
  return lower < upper ? upper : recalculateEndDate(lower, milliseconds)
}

/** Keeps the start of a range before its end. */
export function nextRangeLower({ lower, upper }: DateRange, milliseconds: number): Date {
  return recalculateStartDate(lower, upper, milliseconds)
}
