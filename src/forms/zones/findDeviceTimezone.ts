import type { ServerTimezone } from '@/core/records/serverTimezone'

export interface DeviceTimezone {
  /** The server's code, or the zone's long name when the server doesn't know it. */
  device: string
  device_iana: string
}

/**
 * Finds the device's zone in the server's list. The list may use a zone's summer or winter name, so
 * both are tried, summer first. The IANA name is tried last: several entries may share it, and the
 * server matches by the long names too.
 */
export function findDeviceTimezone(
  timezones: readonly ServerTimezone[] | null | undefined,
  device_tz_iana: string,
  now = new Date(),
): DeviceTimezone {
  const year = now.getFullYear()
  const summer = longZoneName(new Date(year, 6, 21, 12))
  const winter = longZoneName(new Date(year + 1, 0, 25, 12))
  const knownAs = (name: string) =>
    timezones?.find(({ code, othercodes }) => code === name || othercodes.includes(name))
  const known =
    knownAs(summer) ??
    knownAs(winter) ??
    timezones?.find(({ ianacode }) => ianacode === device_tz_iana)
  return known
    ? { device: known.code, device_iana: known.ianacode }
    : { device: summer, device_iana: device_tz_iana }
}

/** The long name of the device's zone at a moment, such as "Central European Summer Time". */
function longZoneName(date: Date): string {
  const name = new Intl.DateTimeFormat('en-GB', { timeZoneName: 'long' }).formatToParts(date)
  return name.find(({ type }) => type === 'timeZoneName')?.value ?? ''
}
