import { formatTime, getDateFormatLocale } from './formatTime'

export interface DateFormat {
  /** A pattern as in the server's language packs, such as "EEEE, d MMMM yyyy". */
  pattern?: string
  /** IANA name; the device's zone without it. */
  timezone?: string
  locale?: string
}

/** Formats a date; a missing or invalid one gives an empty string. */
export function formatDate(
  date: Date | null | undefined,
  { pattern, timezone, locale }: DateFormat = {},
): string {
  if (!(date instanceof Date) || Number.isNaN(date.getTime())) return ''
  return pattern ? formatTime(date, pattern, timezone, locale) : date.toLocaleDateString()
}

const shortNames = new Map<string, Intl.DateTimeFormat>()

/** The short name that a zone bears at a moment, such as "CEST". */
export function timezoneShortName(date = new Date(), timeZone = 'UTC'): string {
  const locale = getDateFormatLocale()
  const key = `${timeZone}\n${locale}`
  let formatter = shortNames.get(key)
  if (!formatter) {
    formatter = new Intl.DateTimeFormat(locale, { timeZone, timeZoneName: 'short' })
    shortNames.set(key, formatter)
  }
  const name = formatter.formatToParts(date).find(({ type }) => type === 'timeZoneName')?.value
  // Some languages call it "GMT+0".
  return name?.replace(/\+0$/, '') ?? ''
}
