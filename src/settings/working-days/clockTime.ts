import type { WallClock } from '@/core/dates/clocks'

/** Today at "08:30" or "08:30:00". */
export function timeToday(time: string): WallClock {
  const [hours = 0, minutes = 0] = time.split(':').map(Number)
  const date = new Date()
  date.setHours(hours, minutes, 0, 0)
  return date
}

/** "08:30:00" */
export function clockTime(date: Date) {
  const digits = (count: number) => String(count).padStart(2, '0')
  return `${digits(date.getHours())}:${digits(date.getMinutes())}:00`
}
