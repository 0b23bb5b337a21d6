import type { ServerTimezone } from '@/core/records/serverTimezone'

/**
 * The server's time zones as select options. If the user's zone is one of an entry's `othercodes`,
 * that entry is selected, and the stored code stays until the user picks another zone.
 */
export function zoneChoices(zones: readonly ServerTimezone[], current = '') {
  return zones.map(({ code, othercodes, description }) => ({
    id: othercodes.includes(current) ? current : code,
    value: code,
    name: description,
  }))
}
