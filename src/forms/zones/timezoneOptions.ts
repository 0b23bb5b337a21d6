import type { ServerTimezone } from '@/core/records/serverTimezone'

/** The disabled option that separates the active zones from the rest. */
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
  /** Zone codes to list first; without it the order is unchanged. */
  activeTimezones?: readonly string[]
  timezone?: string | readonly string[] | null
  excludeSelected?: boolean
}

/** The zones to choose from: the active and selected ones, then a separator and the rest. */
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

/** The zones with the term in any of their names. */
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

/** Whether to show the selector: not when only one zone is in use. */
export function isTimezoneChoiceNeeded(
  activeTimezones: readonly string[] | undefined,
  timezone: string | readonly string[] | null | undefined,
): boolean {
  if (!activeTimezones?.length) return true
  return new Set([...activeTimezones, ...[timezone ?? []].flat()].filter(Boolean)).size > 1
}
