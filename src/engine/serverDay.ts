import { startOfDay } from '@/core/dates/calendar'

/**
 * The day that a server, a chat's answer or a script names; undefined if it is none. A date without a
 * time is that calendar day in any time zone.
 */
export function readServerDay(value: unknown): Date | undefined {
  if (typeof value !== 'string' && !(value instanceof Date)) return undefined
  const isPlainDay = typeof value === 'string' && /^\d{4}-\d\d-\d\d$/.test(value)
  const date = new Date(isPlainDay ? `${value}T00:00` : value)
  return Number.isNaN(date.getTime()) ? undefined : startOfDay(date)
}
