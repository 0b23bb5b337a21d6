import { addDays, dayDifference, shiftMonthStart } from '@/core/dates/calendar'

/** The first Monday from a day on, itself included. */
function mondayFrom(day: Date) {
  return addDays(day, (8 - day.getDay()) % 7)
}

/** The starts that are offered. Later ones need a server that books far enough ahead. */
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

/** Whether a period has at least so many whole weeks, and any day at all. */
export function isLongEnough(from: Date, to: Date, weeks: number) {
  return dayDifference(from, to) >= Math.max(1, 7 * weeks)
}
