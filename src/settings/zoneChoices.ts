import type { ServerTimezone } from '@/core/records/serverTimezone'

/**
 * The server's time zones as select options. If no entry has the code `current`, the first one that
 * names it among its `othercodes` is selected, and the code stays until the user picks another zone.
 */
export function zoneChoices(zones: readonly ServerTimezone[], current = '') {
  const own =
    zones.find(({ code }) => code === current) ??
    zones.find(({ othercodes }) => othercodes.includes(current))
  return zones.map((zone) => ({
    id: zone === own ? current : zone.code,
    value: zone.code,
    name: zone.description,
  }))
}
