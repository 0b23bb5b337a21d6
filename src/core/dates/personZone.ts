import { host } from '../host'

/** The zone whose clock the server means where it names none: that of the person's settings. */
export function personZone(): string {
  const { timezone, device_tz_iana } = host().authkit()
  return host().settings().tz_map[timezone ?? ''] ?? device_tz_iana
}
