/** Days, weeks and months of the wall clock. Weekdays run from Sunday, 0, to Saturday, 6. */

export interface CalendarDay {
  /** Day of the month, with two digits below 10. */
  date: string | number
  value: Date
  dayIndex: number
}

export interface MonthGrid {
  monthIndex: number
  year: string
  visible: boolean
  /** Weeks of seven cells; null stands for a day of another month. */
  weekArray: (CalendarDay | null)[][]
  date: Date
}

export function startOfDay(date: Date): Date {
  return new Date(date.getFullYear(), date.getMonth(), date.getDate())
}

export function addDays(date: Date, n: number): Date {
  const moved = new Date(date)
  moved.setDate(moved.getDate() + n)
  return moved
}

export function addYears(date: Date, n: number): Date {
  const moved = new Date(date)
  moved.setFullYear(moved.getFullYear() + n)
  return moved
}

export function firstDayOfMonth(date: Date): Date {
  return new Date(date.getFullYear(), date.getMonth(), 1)
}

export function lastDayOfMonth(date: Date): Date {
  return new Date(date.getFullYear(), date.getMonth() + 1, 0)
}

/** The same day n months on, or that month's last day where it is shorter. */
export function addMonthsClamped(date: Date, n: number): Date {
  const lastDay = new Date(date.getFullYear(), date.getMonth() + n + 1, 0)
  const day = Math.min(date.getDate(), lastDay.getDate())
  return new Date(lastDay.getFullYear(), lastDay.getMonth(), day)
}

/** The first day of the month n months on; without a shift the date itself. */
export function shiftMonthStart(date: Date, n: number): Date {
  return n ? new Date(date.getFullYear(), date.getMonth() + n, 1) : new Date(date)
}

export function getFirstDayOfWeek(date: Date, firstWeekday: number): Date {
  return addDays(date, -((date.getDay() - firstWeekday + 7) % 7))
}

export function getLastDayOfWeek(date: Date, firstWeekday: number): Date {
  return addDays(getFirstDayOfWeek(date, firstWeekday), 6)
}

export function isDayBefore(a: Date, b: Date): boolean {
  return startOfDay(a) < startOfDay(b)
}

export function isDayOnOrBefore(a: Date, b: Date): boolean {
  return startOfDay(a) <= startOfDay(b)
}

export function isSameDate(a: Date, b: Date): boolean {
  return startOfDay(a).getTime() === startOfDay(b).getTime()
}

/** Whole days from a to b; days in which the clocks change are 23 or 25 hours long. */
export function dayDifference(a: Date, b: Date): number {
  return Math.round((startOfDay(b).getTime() - startOfDay(a).getTime()) / 86_400_000)
}

export function toCalendarDay(date: Date): CalendarDay {
  const day = date.getDate()
  return { date: day < 10 ? `0${day}` : day, value: startOfDay(date), dayIndex: date.getDay() }
}

export function weekdayOrder(firstWeekday: number): number[] {
  return Array.from({ length: 7 }, (_, index) => (firstWeekday + index) % 7)
}

export function buildMonthGrids(date: Date, count: number, firstWeekday: number): MonthGrid[] {
  return Array.from({ length: count }, (_, index) => {
    const start = firstDayOfMonth(shiftMonthStart(date, index))
    return {
      monthIndex: start.getMonth(),
      year: String(start.getFullYear()).padStart(4, '0'),
      visible: true,
      weekArray: buildMonthWeeks(start, lastDayOfMonth(start), firstWeekday),
      date: new Date(date),
    }
  })
}

export function buildMonthWeeks(
  start: Date,
  end: Date,
  firstWeekday: number,
): (CalendarDay | null)[][] {
  const weeks: (CalendarDay | null)[][] = []
  let weekStart = getFirstDayOfWeek(start, firstWeekday)
  while (isDayOnOrBefore(weekStart, end)) {
    weeks.push(
      Array.from({ length: 7 }, (_, index) => {
        const day = addDays(weekStart, index)
        return isDayBefore(day, start) || isDayBefore(end, day) ? null : toCalendarDay(day)
      }),
    )
    weekStart = addDays(weekStart, 7)
  }
  return weeks
}

export function isDateEqual(a?: Date | string | null, b?: Date | string | null): boolean {
  return Boolean(a && b) && isSameDate(new Date(a ?? 0), new Date(b ?? 0))
}

export function endOfDay(date: Date): Date {
  return new Date(new Date(date).setHours(23, 59, 59))
}

/** `count` consecutive days starting at `date`, each at the same time of day. */
export function getConsecutiveDays(date: Date, count = 7): Date[] {
  return Array.from({ length: count }, (_, index) => addDays(date, index))
}
