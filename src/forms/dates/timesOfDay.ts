/**
 * The times on the day of `selected`, every `step` minutes (default 60), restarting at each full
 * hour. A selected time between two steps is inserted in order.
 */
export function timesOfDay(selected: Date, step?: number): Date[] {
  const every = step && step > 0 ? step : 60
  const times: Date[] = []
  for (let hour = 0; hour < 24; hour++) {
    for (let minute = 0; minute < 60; minute += every) {
      const time = new Date(selected)
      time.setHours(hour, minute, 0, 0)
      // Leave out the hour that daylight saving skips, which would give duplicates.
      if (time.getHours() === hour && time.getMinutes() === minute) times.push(time)
    }
  }
  if (times.some((time) => time.getTime() === selected.getTime())) return times
  const later = times.findIndex((time) => time > selected)
  times.splice(later < 0 ? times.length : later, 0, new Date(selected))
  return times
}
