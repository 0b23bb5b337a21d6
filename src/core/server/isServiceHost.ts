import { SERVICE_DOMAINS } from '../buildSettings'

/** Whether a host belongs to the booking service. */
export function isServiceHost(host: string) {
  return SERVICE_DOMAINS.some((domain) => host === domain || host.endsWith(`.${domain}`))
}
