/** Dates as text, by the patterns that the server's language packs hold ("dd/MM/yyyy", "HH:mm"). */

let dateFormatLocale = 'en-US'

export function getDateFormatLocale(): string {
  return dateFormatLocale
}

export function setDateFormatLocale(tag: string) {
  try {
    Intl.getCanonicalLocales(tag)
    dateFormatLocale = tag
  } catch {
    console.warn('Invalid date time format locale requested', tag, dateFormatLocale)
  }
}

/** A run of one letter, "do", or something literal: '' or 'quoted' or any other character. */
const TOKENS = /([a-zA-Z])o|([a-zA-Z])\2*|''|'(?:''|[^'])+'|./gs

/**
 * Which fields a pattern shows and how wide. Separators and order are the locale's, so the literal
 * parts of the pattern don't count.
 */
export function ldmlToIntlOptions(pattern: string): Intl.DateTimeFormatOptions {
  const options: Intl.DateTimeFormatOptions = {}
  for (const [token] of pattern.matchAll(TOKENS)) {
    const width = token.length === 1 ? 'numeric' : '2-digit'
    switch (token[0]) {
      case 'y':
        options.year = token === 'yy' ? '2-digit' : 'numeric'
        break
      case 'M':
        options.month = monthWidth(token)
        break
      case 'd':
        options.day = width
        break
      case 'E':
        options.weekday = token.length === 4 || token.length > 6 ? 'long' : 'short'
        break
      case 'a':
        options.hourCycle = 'h12'
        break
      case 'h':
        options.hourCycle = 'h12'
        options.hour = token === 'hh' ? '2-digit' : 'numeric'
        break
      case 'H':
        options.hourCycle = 'h23'
        options.hour = token === 'HH' ? '2-digit' : 'numeric'
        break
      case 'm':
        options.minute = token === 'mm' ? '2-digit' : 'numeric'
        break
      case 's':
        options.second = token === 'ss' ? '2-digit' : 'numeric'
        break
    }
  }
  return options
}

function monthWidth(token: string): Intl.DateTimeFormatOptions['month'] {
  if (token === 'M') return 'numeric'
  if (token === 'MM') return '2-digit'
  if (token === 'MMM') return 'short'
  return token === 'MMMMM' ? 'narrow' : 'long'
}

/** Formatters are costly to make and few are needed. */
const formatters = new Map<string, Intl.DateTimeFormat>()

export function formatTime(
  date: Date | null | undefined,
  pattern?: string,
  zone?: string,
  locale = dateFormatLocale,
): string {
  if (!date) return ''
  if (!pattern) return date.toLocaleTimeString()
  const key = `${pattern}\n${locale}\n${zone}`
  let formatter = formatters.get(key)
  if (!formatter) {
    formatter = new Intl.DateTimeFormat(locale, { ...ldmlToIntlOptions(pattern), timeZone: zone })
    formatters.set(key, formatter)
  }
  return formatter.format(date)
}

/** `formatTime` with named options, which read better in templates. */
export function formatTimeHelper(
  date: Date | null | undefined,
  { pattern, timezone, locale }: { pattern?: string; timezone?: string; locale?: string } = {},
): string {
  return formatTime(date, pattern, timezone, locale)
}
