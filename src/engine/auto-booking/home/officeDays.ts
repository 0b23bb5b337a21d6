import type { UserWorkPeriod } from '@/core/records/automaticBooking'

/** The codes of work periods, in the order in which they are offered. */
export const WORK_PERIODS = {
  morning: 1,
  afternoon: 2,
  'all-day': 3,
  shift1: 4,
  shift2: 5,
  custom: 0,
} as const

export type PreferredDay = Required<UserWorkPeriod> & { selected: boolean | null }

export interface OfficeDays {
  /** Office days per week. */
  count: number
  /** All seven, from Sunday. */
  days: PreferredDay[]
  /** The weekdays in the server's list that aren't "no". */
  stored?: number[]
}

/** A count that the server's list doesn't tell, with the number of counted entries in that list. */
export interface KeptCount {
  count: number
  entries: number
}

const OPEN_DAY = {
  formworkperiodid: 0,
  type: WORK_PERIODS['all-day'],
  startsat: 0,
  endsat: 0,
  selected: null,
}

const isCounted = ({ selected }: UserWorkPeriod) => selected !== false

/** Whether the day differs from an open, whole day. */
export function isCustomised({ selected, type }: PreferredDay) {
  return selected !== null || type !== OPEN_DAY.type
}

/**
 * `count` is the number of work periods that aren't "no", unless the `kept` count was saved with that
 * many. Unlisted weekdays are open.
 */
export function fromWorkPeriods(
  workperiods: readonly UserWorkPeriod[],
  kept?: KeptCount | null,
): OfficeDays {
  const days = Array.from({ length: 7 }, (_, index) => {
    const known = workperiods.find(({ dayofweek }) => dayofweek === index + 1)
    return { ...OPEN_DAY, ...known, dayofweek: index + 1, selected: known?.selected ?? null }
  })
  const counted = workperiods.filter(isCounted)
  const count = kept?.entries === counted.length ? kept.count : counted.length
  return { count, days, stored: counted.flatMap(({ dayofweek }) => dayofweek ?? []).toSorted() }
}

/**
 * The list for the server: every customised day, filled up to `count` with open days, the stored ones
 * first. A `count` of 0 becomes the number of listed days that aren't "no".
 */
export function toWorkPeriods({ count, days, stored = [] }: OfficeDays) {
  const rank = ({ dayofweek }: PreferredDay) => (stored.includes(dayofweek) ? 0 : 1)
  const fromMonday = ({ dayofweek }: PreferredDay) => (dayofweek + 5) % 7
  const missing = Math.max(0, count - days.filter(isCustomised).filter(isCounted).length)
  const leftOut = days
    .filter((day) => !isCustomised(day))
    .toSorted((a, b) => rank(a) - rank(b) || fromMonday(a) - fromMonday(b))
    .slice(missing)
  const workperiods = days.filter((day) => !leftOut.includes(day))
  const entries = workperiods.filter(isCounted).length
  const daysToBook = count || entries
  const kept: KeptCount | null = daysToBook === entries ? null : { count, entries }
  return { workperiods, daysToBook, kept }
}

/** Whether the "yes" and open days add up to at least `count`. */
export function hasEnoughDays(days: readonly PreferredDay[], count: number) {
  return days.filter(isCounted).length >= count
}
