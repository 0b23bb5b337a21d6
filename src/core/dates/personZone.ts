import { host } from '../host'

/** The user's IANA zone, else the device's. The server assumes it for times without a zone. */
export function personZone(): string {
  const { timezone, device_tz_iana } = host().authkit()
  return host().settings().tz_map[timezone ?? ''] ?? device_tz_iana
}

/** The IANA zone for a server code, else the user's. */
export function zoneOfCode(code?: string | null): string {
  return host().settings().tz_map[code ?? ''] ?? personZone()
}
