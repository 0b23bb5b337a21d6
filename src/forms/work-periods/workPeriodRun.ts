import type { WorkPeriod } from '@/core/records/bookingForm'

/**
 * The selected work periods after a tap on one. They stay contiguous: a tap outside the selection
 * fills the gap, a tap in its middle cuts it off before the tapped period.
 */
export function tapWorkPeriod(
  chosen: readonly WorkPeriod[],
  tapped: WorkPeriod,
  periods: readonly WorkPeriod[],
): WorkPeriod[] {
  const run = byStart(chosen)
  if (!holds(run, tapped)) {
    const extended = byStart([...run, tapped])
    return [
      ...extended,
      ...periods.filter((each) => !holds(extended, each) && isInside(extended, each)),
    ]
  }
  return isInside(run, tapped)
    ? run.filter((each) => each.startsat < tapped.startsat)
    : run.filter((each) => each.id !== tapped.id)
}

export function byStart(periods: readonly WorkPeriod[]): WorkPeriod[] {
  return periods.toSorted((a, b) => a.startsat - b.startsat)
}

export function holds(periods: readonly WorkPeriod[], period: WorkPeriod): boolean {
  return periods.some((each) => each.id === period.id)
}

function isInside(run: readonly WorkPeriod[], { startsat }: WorkPeriod): boolean {
  const first = run[0]
  const last = run.at(-1)
  return !!first && !!last && first.startsat < startsat && startsat < last.startsat
}
