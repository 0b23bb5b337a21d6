import { parseServerDate } from '@/core/dates/dates'

export interface ParseDateOptions {
  /** A `Date` or a timestamp returns a new `Date` instead of null. */
  isReturnDateWhenDateIsNotIso?: boolean
  /** False for stored wall clocks written as UTC: the result shows that clock on any device. */
  ignoreTimeZone?: boolean
}

/** A stored date value as the pickers take it; a text that is no date gives an invalid date. */
export function parseDate(
  value: string | number | Date | null | undefined | false,
  { isReturnDateWhenDateIsNotIso = false, ignoreTimeZone = true }: ParseDateOptions = {},
): Date | null {
  if (!value) return null
  if (typeof value !== 'string') return isReturnDateWhenDateIsNotIso ? new Date(value) : null
  return parseServerDate(value, ignoreTimeZone)
}
