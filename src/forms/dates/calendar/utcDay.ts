/** Local midnight of the day that a date has in UTC. */
export function utcDayToLocal(date: Date): Date {
  return new Date(date.getUTCFullYear(), date.getUTCMonth(), date.getUTCDate())
}

/** UTC midnight of the day that a date has on the device. */
export function localDayToUtc(date: Date): Date {
  return new Date(Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()))
}
