/*
 * Asks the servers for a room panel's registration and then for its confirmation. A nonce made per
 * server ties the two calls together, so the registration check must come before the confirmation.
 */
import { checkpanelconfirmation, checkpanelregistration } from '@/core/endpoints/signIn'
import type { PanelRegistration } from '@/core/records/loginData'
import { HOSTDOMAIN, setDbToken } from '@/core/server/hostDomain'

/** The nonces by which each server recognises this room panel. */
const nonces = new Map<string, string>()

function nonceFor(server: string) {
  const nonce = nonces.get(server) ?? crypto.randomUUID()
  nonces.set(server, nonce)
  return nonce
}

/** Asks every server whether somebody has registered this panel there. */
export async function checkPanelRegistration(deviceid: string) {
  const { data, url } = await checkpanelregistration((server) => ({
    deviceid,
    devicenonce2: nonceFor(server),
  }))
  setDbToken(data?.preferredentryurl || url)
  // The confirmation looks its nonce up by `HOSTDOMAIN`, which may name another server than the
  // one that answered, so the nonce already sent is filed there too.
  if (HOSTDOMAIN.value) nonces.set(HOSTDOMAIN.value, nonceFor(url))
  return data
}

export function checkPanelConfirmation({
  deviceid,
  registration,
}: {
  deviceid: string
  registration: PanelRegistration
}) {
  const { authcode, hmac2, hmac3, dbtoken } = registration
  const devicenonce2 = nonceFor(HOSTDOMAIN.value ?? '')
  return checkpanelconfirmation({ deviceid, devicenonce2, authcode, hmac2, hmac3, dbtoken })
}
