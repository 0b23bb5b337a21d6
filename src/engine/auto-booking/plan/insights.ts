import { dayDifference, firstDayOfMonth, isSameDate } from '@/core/dates/calendar'
import type { AffinityEntry, DayEntry } from '@/core/records/automaticBooking'
import { readServerDay } from '../serverDay'

/** A day with a desk. */
export interface AutobookDay {
  day: Date
  /** The planned location. */
  location: number
  /** How full it is there. */
  occupancy?: string
}

/** Of the places where one could sit on a day, the heaviest is the planned one. */
export function plannedDay(entries: readonly DayEntry[]): AutobookDay | undefined {
  const day = readServerDay(entries[0]?.d)
  const [best] = entries.toSorted((a, b) => b.w - a.w)
  return day && best && { day, location: best.id, occupancy: best.r }
}

/** The length of a period, to the nearest week. */
export function workingWeeks(from: Date, to: Date) {
  return Math.round(Math.abs(dayDifference(from, to)) / 7)
}

/** The days of each weekday that has any, from Monday. */
export function spreadOf(days: readonly AutobookDay[]) {
  return [1, 2, 3, 4, 5, 6, 0]
    .map((weekday) => ({ weekday, days: days.filter(({ day }) => day.getDay() === weekday) }))
    .filter(({ days }) => days.length)
}

/** The days at each location, those with the most first; of equals, the one planned first. */
export function locationsOf(days: readonly AutobookDay[]) {
  const ids = [...new Set(days.map(({ location }) => location))]
  return ids
    .map((id) => ({ id, days: days.filter(({ location }) => location === id) }))
    .toSorted((a, b) => b.days.length - a.days.length)
}

/** The days of each month of each year, in order. */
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
