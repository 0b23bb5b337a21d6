/**
 * The times of the day of `selected`, one every `step` minutes (else every hour), counted anew
 * from each full hour. A selected time that falls between them is put in its place.
 */
export function timesOfDay(selected: Date, step?: number): Date[] {
  const every = step && step > 0 ? step : 60
  const times: Date[] = []
  for (let hour = 0; hour < 24; hour++) {
    for (let minute = 0; minute < 60; minute += every) {
      const time = new Date(selected)
      time.setHours(hour, minute, 0, 0)
      // In the hour that the device's clock skips, two times would be the same.
      if (time.getHours() === hour && time.getMinutes() === minute) times.push(time)
    }
  }
  if (times.some((time) => time.getTime() === selected.getTime())) return times
  const later = times.findIndex((time) => time > selected)
  times.splice(later < 0 ? times.length : later, 0, new Date(selected))
  return times
}
