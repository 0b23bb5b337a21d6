import { startOfDay } from '@/core/dates/calendar'

/** Parses a server date. A date without a time is that calendar day in any time zone. */
export function readServerDay(text: string | null | undefined): Date | undefined {
  if (!text) return undefined
  const date = new Date(/^\d{4}-\d\d-\d\d$/.test(text) ? `${text}T00:00` : text)
  return Number.isNaN(date.getTime()) ? undefined : startOfDay(date)
}
