/*
 * Pairs a room panel with a server in two steps that share a random nonce. The check sends each
 * server its own nonce and adopts the server that answered; the confirmation must follow it and
 * repeat that server's nonce. The map lives in memory, so a reload between the steps makes new
 * nonces.
 */
import { useInternalApiStore } from '@/core/internalApiStore'
import type { PanelRegistration } from '@/core/records/loginData'

/** The nonces by which each server recognises this room panel. */
const nonces = new Map<string, string>()

function nonceFor(server: string) {
  const nonce = nonces.get(server) ?? crypto.randomUUID()
  nonces.set(server, nonce)
  return nonce
}

/** Asks every server whether somebody has registered this panel there. */
export async function checkPanelRegistration(deviceid: string) {
  const api = useInternalApiStore()
  const { data, url } = await api.checkpanelregistration((server) => ({
    deviceid,
    devicenonce2: nonceFor(server),
  }))
  api.setDbToken(data?.preferredentryurl || url)
  // The confirmation looks the nonce up by HOSTDOMAIN, which may be spelled differently from
  // `url`, so it is stored under both.
  if (api.HOSTDOMAIN) nonces.set(api.HOSTDOMAIN, nonceFor(url))
  return data
}

export function checkPanelConfirmation({
  deviceid,
  registration,
}: {
  deviceid: string
  registration: PanelRegistration
}) {
  const api = useInternalApiStore()
  const { authcode, hmac2, hmac3, dbtoken } = registration
  const devicenonce2 = nonceFor(api.HOSTDOMAIN ?? '')
  return api.checkpanelconfirmation({ deviceid, devicenonce2, authcode, hmac2, hmac3, dbtoken })
}
