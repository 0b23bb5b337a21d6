import type { ServerTimezone } from '@/core/records/serverTimezone'

/** Parts the zones in play from all others; can't be chosen. */
export const separator: ServerTimezone = {
  code: '',
  ianacode: '',
  offset: 0,
  standardcode: '',
  othercodes: [],
  description: '-----------------',
  disabled: true,
}

interface Choice {
  /** Zone codes in play; without a list the order stays as it is. */
  activeTimezones?: readonly string[]
  timezone?: string | readonly string[] | null
  excludeSelected?: boolean
}

/** The zones to choose from: those in play first, then a separator and the rest. */
export function timezoneOptions(
  timezones: readonly ServerTimezone[],
  { activeTimezones, timezone, excludeSelected }: Choice,
): ServerTimezone[] {
  const selected = new Set([timezone ?? []].flat())
  const active = new Set([...(activeTimezones ?? []), ...selected])
  const ordered = activeTimezones
    ? [
        ...timezones.filter(({ code }) => active.has(code)),
        separator,
        ...timezones.filter(({ code }) => !active.has(code)),
      ]
    : [...timezones]
  return excludeSelected ? ordered.filter(({ code }) => !selected.has(code)) : ordered
}

/** The zones that know the term by any of their names. */
export function findTimezones(
  timezones: readonly ServerTimezone[],
  term: string,
): ServerTimezone[] {
  const wanted = term.toLowerCase()
  return timezones.filter(({ code, description, standardcode, ianacode, othercodes }) =>
    [code, description, standardcode, ianacode, ...othercodes].some((name) =>
      name?.toLowerCase().includes(wanted),
    ),
  )
}

/** Whether there is anything to choose: a single zone in play needs no selector. */
export function isTimezoneChoiceNeeded(
  activeTimezones: readonly string[] | undefined,
  timezone: string | readonly string[] | null | undefined,
): boolean {
  if (!activeTimezones?.length) return true
  return new Set([...activeTimezones, ...[timezone ?? []].flat()].filter(Boolean)).size > 1
}
