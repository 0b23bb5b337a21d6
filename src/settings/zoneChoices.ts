import type { ServerTimezone } from '@/core/records/serverTimezone'

/**
 * The server's zones for a select. A person's zone may be known by another code of its entry: that
 * entry is then the chosen one, and what is stored stays as long as nothing else is chosen.
 */
export function zoneChoices(zones: readonly ServerTimezone[], current = '') {
  return zones.map(({ code, othercodes, description }) => ({
    id: othercodes.includes(current) ? current : code,
    value: code,
    name: description,
  }))
}
