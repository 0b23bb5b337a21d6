import { addDays, dayDifference, shiftMonthStart } from '@/core/dates/calendar'

/** The first Monday on or after `day`. */
function mondayFrom(day: Date) {
  return addDays(day, (8 - day.getDay()) % 7)
}

/** The preset start dates. Later ones are only offered if the booking horizon allows. */
export function presetStarts(today: Date, horizon?: Date) {
  const tomorrow = addDays(today, 1)
  const nextMonday = mondayFrom(tomorrow)
  const daysAhead = horizon ? dayDifference(tomorrow, horizon) : Infinity
  return [
    { name: 'tomorrow', date: tomorrow, isOffered: true },
    { name: 'next-mon', date: nextMonday, isOffered: daysAhead > 7 },
    { name: 'week-mon', date: addDays(nextMonday, 7), isOffered: daysAhead >= 14 },
    { name: 'month-mon', date: mondayFrom(shiftMonthStart(today, 1)), isOffered: daysAhead > 28 },
  ].filter(({ isOffered }) => isOffered)
}

/** Whether the period spans at least `weeks` weeks, and at least one day. */
export function isLongEnough(from: Date, to: Date, weeks: number) {
  return dayDifference(from, to) >= Math.max(1, 7 * weeks)
}
