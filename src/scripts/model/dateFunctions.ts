/*
 * Gives scripts date arithmetic, comparison and formatting. Arithmetic starts from a new `Date`
 * made from the input, so scripts may pass a date, a timestamp or a string, and their own object
 * stays unchanged. Formatting with a pattern reads the month and day names from the store at each
 * call.
 */
import { addMonths, format } from 'date-fns'
import { enUS } from 'date-fns/locale/en-US'
import { addDays, addYears, startOfDay } from '@/core/dates/calendar'
import { useIntlStore } from '@/session/intlStore'

type DateLike = Date | number | string

const SECOND = 1000
const MINUTE = 60 * SECOND
const DAY = 24 * 60 * MINUTE
const lengths = { milliseconds: 1, seconds: SECOND, minutes: MINUTE, days: DAY, weeks: 7 * DAY }

function dateDiff(a: DateLike, b: DateLike, unit: keyof typeof lengths | 'months' = 'minutes') {
  const [from, to] = [new Date(a), new Date(b)]
  if (unit === 'months') {
    // Counts calendar months and ignores the day: 31 January to 1 February gives 1.
    return 12 * (to.getFullYear() - from.getFullYear()) + to.getMonth() - from.getMonth()
  }
  // Negative if `b` is earlier. Rounds to the nearest unit, so 90 seconds count as 2 minutes.
  return Math.round((to.getTime() - from.getTime()) / lengths[unit])
}

function later(date: DateLike, milliseconds: number) {
  return new Date(new Date(date).getTime() + milliseconds)
}

/** Formats a date with the month and day names of the user's language. */
function named(date: Date, pattern: string) {
  const { strings } = useIntlStore()
  const names =
    (short: string[], long: string[]) =>
    (index: number, { width = 'wide' } = {}) =>
      (width === 'wide' ? long : short)[index] ?? ''
  // date-fns passes a zero-based index and a width; widths other than `wide` get the short names.
  const localize = {
    ...enUS.localize,
    month: names(strings.abbreviatedMonths, strings.monthsArray),
    day: names(strings.abbreviatedDaysArray, strings.daysArray),
  }
  return format(date, pattern, { locale: { ...enUS, localize } })
}

/** Date helpers for scripts. */
export const dateFunctions = {
  format: (date: DateLike, pattern?: string) =>
    pattern ? named(new Date(date), pattern) : new Date(date).toLocaleString(),
  // Compares the text, since two `Date` objects for the same moment aren't `===`. Milliseconds
  // don't show in that text.
  compare: (a: unknown, b: unknown) => String(a) === String(b),
  /** Midnight of that day. */
  date: (value: DateLike) => startOfDay(new Date(value)),
  dateDiff,
  addMinutes: (date: DateLike, count: number) => later(date, count * MINUTE),
  addSeconds: (date: DateLike, count: number) => later(date, count * SECOND),
  addDays: (date: DateLike, count: number) => addDays(new Date(date), count),
  addMonths: (date: DateLike, count: number) => addMonths(new Date(date), count),
  addYears: (date: DateLike, count: number) => addYears(new Date(date), count),
  now: () => new Date(),
  copy: (value?: DateLike | null) => (value ? new Date(value) : null),
  /** The date and time patterns of the user's locale. */
  dateFormat: () => useIntlStore().t('culture.calendars.standard.patterns.d'),
  timeFormat: () => useIntlStore().t('culture.calendars.standard.patterns.t'),
}
