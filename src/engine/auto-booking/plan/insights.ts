import { dayDifference, firstDayOfMonth, isSameDate } from '@/core/dates/calendar'
import type { AffinityEntry, DayEntry } from '@/core/records/automaticBooking'
import { readServerDay } from '../../serverDay'

/** A day with a desk. */
export interface AutobookDay {
  day: Date
  /** The id of the planned location. */
  location: number
  occupancy?: string
}

/** Of a day's candidate locations, the one with the highest weight is the planned one. */
export function plannedDay(entries: readonly DayEntry[]): AutobookDay | undefined {
  const day = readServerDay(entries[0]?.d)
  const [best] = entries.toSorted((a, b) => b.w - a.w)
  return day && best && { day, location: best.id, occupancy: best.r }
}

/** The length of a period, to the nearest week. */
export function workingWeeks(from: Date, to: Date) {
  return Math.round(Math.abs(dayDifference(from, to)) / 7)
}

/** Groups the days by weekday, from Monday, without empty weekdays. */
export function spreadOf(days: readonly AutobookDay[]) {
  return [1, 2, 3, 4, 5, 6, 0]
    .map((weekday) => ({ weekday, days: days.filter(({ day }) => day.getDay() === weekday) }))
    .filter(({ days }) => days.length)
}

/** Groups the days by location, most days first. Ties keep their order. */
export function locationsOf(days: readonly AutobookDay[]) {
  const ids = [...new Set(days.map(({ location }) => location))]
  return ids
    .map((id) => ({ id, days: days.filter(({ location }) => location === id) }))
    .toSorted((a, b) => b.days.length - a.days.length)
}

/** Groups the days by month, in chronological order. */
export function monthsOf(days: readonly AutobookDay[]) {
  const months: { month: Date; days: Date[] }[] = []
  for (const { day } of days.toSorted((a, b) => Number(a.day) - Number(b.day))) {
    const month = firstDayOfMonth(day)
    const last = months.at(-1)
    if (last && isSameDate(last.month, month)) last.days.push(day)
    else months.push({ month, days: [day] })
  }
  return months
}

export function reasonFor(location: number, affinities: readonly AffinityEntry[]) {
  return affinities.find(({ id }) => id === location)?.r
}
