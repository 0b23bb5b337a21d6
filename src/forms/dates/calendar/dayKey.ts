/** A day's key, as in a cell's `data-date`. Months count from 0: "2025-4-06" is 6 May 2025. */
export function dayKey(date: Date): string {
  return [date.getFullYear(), date.getMonth(), String(date.getDate()).padStart(2, '0')].join('-')
}

/** Midnight of the day that a cell stands for. */
export function dateOfDayKey(key: string): Date {
  const [year = 0, month = 0, day = 1] = key.split('-').map(Number)
  return new Date(year, month, day)
}

/** Calendar months from one date to another, counted across year ends. */
export function monthsBetween(from: Date, to: Date): number {
  return (to.getFullYear() - from.getFullYear()) * 12 + to.getMonth() - from.getMonth()
}
