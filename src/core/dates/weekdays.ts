/** Weekdays from Sunday, as `Date.getDay` counts them, and how the server's bit masks name them. */

/** The weekday flags of a recurrence record, in the same order. */
export const REPEAT_ON_KEYS = [
  'repeatonsunday',
  'repeatonmonday',
  'repeatontuesday',
  'repeatonwednesday',
  'repeatonthursday',
  'repeatonfriday',
  'repeatonsaturday',
] as const
export type RepeatOnKey = (typeof REPEAT_ON_KEYS)[number]

/** The bits of a working-days mask. */
export const workingDaysList = [
  { Key: 1, Value: 'Sunday' },
  { Key: 2, Value: 'Monday' },
  { Key: 4, Value: 'Tuesday' },
  { Key: 8, Value: 'Wednesday' },
  { Key: 16, Value: 'Thursday' },
  { Key: 32, Value: 'Friday' },
  { Key: 64, Value: 'Saturday' },
] as const

/** Suffixes of the translation keys for day names. */
export const DAY_NAMES = [
  'sunday',
  'monday',
  'tuesday',
  'wednesday',
  'thursday',
  'friday',
  'saturday',
] as const

/** Suffixes of the translation keys for month names. */
export const MONTH_NAMES = [
  'january',
  'february',
  'march',
  'april',
  'may',
  'june',
  'july',
  'august',
  'september',
  'october',
  'november',
  'december',
] as const
