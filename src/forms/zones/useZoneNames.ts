import type { Instant } from '@/core/dates/clocks'
import { timezoneShortName } from '@/core/dates/formatDate'
import { usePickerServices } from '../pickerServices'
import { findDeviceTimezone } from './findDeviceTimezone'

/** Maps the server's zone codes to IANA names and short display names. */
export function useZoneNames() {
  const { settings, authkit } = usePickerServices()
  const device = canonical(authkit.device_tz_iana)
  /** The device's code where the server doesn't know its zone. */
  const unlistedDevice = findDeviceTimezone(null, device).device

  function ianaOf(code: string | null | undefined): string | undefined {
    if (!code) return undefined
    return settings.tz_map[code] ?? (code === unlistedDevice ? device : undefined)
  }

  function isDeviceZone(code: string): boolean {
    const iana = ianaOf(code)
    return !!iana && canonical(iana) === device
  }

  /**
   * The server's short name for the zone, else the browser's at `at` (it varies with the season).
   */
  function shortNameOf(code: string | null | undefined, at: Instant | null | undefined): string {
    const listed = settings.allTimezones?.find((zone) => zone.code === code)?.standardcode
    const iana = ianaOf(code)
    return listed || (iana ? timezoneShortName(at ?? undefined, iana) : '')
  }

  return { ianaOf, isDeviceZone, shortNameOf }
}

/** Browsers differ on which of two names a zone bears, such as Asia/Calcutta and Asia/Kolkata. */
function canonical(timeZone: string): string {
  return new Intl.DateTimeFormat('en', { timeZone }).resolvedOptions().timeZone
}
