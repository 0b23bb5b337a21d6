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

/** `count` is the number of work periods that aren't "no". Unlisted weekdays are open. */
export function fromWorkPeriods(
  workperiods: readonly UserWorkPeriod[],
  surplus: readonly PreferredDay[] = [],
): OfficeDays {
  const days = Array.from({ length: 7 }, (_, index) => {
    const known = [...workperiods, ...surplus].find(({ dayofweek }) => dayofweek === index + 1)
    return { ...OPEN_DAY, ...known, dayofweek: index + 1, selected: known?.selected ?? null }
  })
  return { count: workperiods.filter(isCounted).length, days }
}

/**
 * The list for the server: all "no" days, and exactly `count` other entries, "yes" days first.
 * Customised days that don't fit in are the `surplus`; the server treats them as open.
 */
export function toWorkPeriods({ count, days }: OfficeDays) {
  const rank = (day: PreferredDay) => (day.selected ? 0 : isCustomised(day) ? 1 : 2)
  const fromMonday = ({ dayofweek }: PreferredDay) => (dayofweek + 5) % 7
  const leftOut = days
    .filter(isCounted)
    .toSorted((a, b) => rank(a) - rank(b) || fromMonday(a) - fromMonday(b))
    .slice(count)
  const listed = days.filter((day) => !leftOut.includes(day))
  // `count` may exceed the days that aren't "no": pad with entries without a weekday.
  const missing = count - listed.filter(isCounted).length
  const workperiods: UserWorkPeriod[] = [
    ...listed,
    ...Array.from({ length: missing }, () => OPEN_DAY),
  ]
  return { workperiods, surplus: leftOut.filter(isCustomised) }
}

/** Whether the "yes" and open days add up to at least `count`. */
export function hasEnoughDays(days: readonly PreferredDay[], count: number) {
  return days.filter(isCounted).length >= count
}
