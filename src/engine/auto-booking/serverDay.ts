import { startOfDay } from '@/core/dates/calendar'

/** The day that a text names. Without a time it is that day wherever the device is. */
export function readServerDay(text: string | null | undefined): Date | undefined {
  if (!text) return undefined
  const date = new Date(/^\d{4}-\d\d-\d\d$/.test(text) ? `${text}T00:00` : text)
  return Number.isNaN(date.getTime()) ? undefined : startOfDay(date)
}
