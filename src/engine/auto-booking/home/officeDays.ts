import type { UserWorkPeriod, UserWorkPeriods } from '@/core/records/automaticBooking'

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

/** From Sunday. Days of which the server says nothing are open. */
export function preferredDays({ workperiods }: UserWorkPeriods): PreferredDay[] {
  return Array.from({ length: 7 }, (_, index) => {
    const known = workperiods?.find(({ dayofweek }) => dayofweek === index + 1)
    return {
      formworkperiodid: 0,
      type: WORK_PERIODS['all-day'],
      startsat: 0,
      endsat: 0,
      ...known,
      dayofweek: index + 1,
      selected: known?.selected ?? null,
    }
  })
}

/** As many as were wished for, else as many as there are days that nobody has ruled out. */
export function daysPerWeek({ orvantadaystobook, workperiods }: UserWorkPeriods) {
  return (
    orvantadaystobook ?? (workperiods ?? []).filter(({ selected }) => selected !== false).length
  )
}

/** Yes and open days together have to be as many as are wished for. */
export function hasEnoughDays(days: readonly PreferredDay[], count: number) {
  return days.filter(({ selected }) => selected !== false).length >= count
}
