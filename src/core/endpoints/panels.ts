/*
 * Sends room-panel requests to the server: scanned QR codes, access cards and the two steps of a
 * device's registration. Questions go through `service` or `webapi`, changes through
 * `serviceChange` or `webapiChange`, and callers get the transport's promise without further
 * checks here. The confirmation repeats the three strings of the registration request and adds
 * `hmac`, the places and the settings.
 */
import { host } from '../host'
import { service, serviceChange, webapi, webapiChange } from '../server/transport'

export interface PanelRegistrationRequest {
  deviceid: string
  devicenonce: string
  phonenonce: string
}

export interface PanelRegistrationConfirmation extends PanelRegistrationRequest {
  hmac: string
  locations: number[]
  settings: {
    timezone?: string
    startofday?: string
    endofday?: string
    workingdays?: number | string
    language?: string
  }
}

/** Returns the link that a room panel's QR code stands for. */
export function qrCodeScanned({ locationid, deviceid }: { locationid: number; deviceid: string }) {
  const body = { locationId: locationid, deviceId: deviceid }
  return service<string | undefined>('Services/PanelWS.svc/QrCodeScanned', body)
}

export function locationqrCodeScanned({ locationid }: { locationid: number }) {
  const body = { locationId: locationid }
  return service<string | undefined>('Services/LocationsWS.svc/QrCodeScanned', body)
}

/** Ties an access card to the signed-in person. */
export function registerPanelCard({ carduid }: { carduid: string }) {
  // The user id is read from the host on each call, so it follows a change of session; callers
  // supply only the card.
  const body = { userid: host().authkit().userid, cardtype: '', carduid }
  return serviceChange<boolean>('Services/PanelWS.svc/RegisterCard', body)
}

/** Asks only the server in use; `checkpanelregistration` of the sign-in asks them all. */
export function checkOwnPanelRegistration(body: object) {
  return webapi<unknown>('webapi/panel/checkregistration', body)
}

export function panelregister(body: PanelRegistrationRequest) {
  return webapiChange<unknown>('webapi/panel/register', body)
}

export function panelconfirmregistration(body: PanelRegistrationConfirmation) {
  return webapiChange<unknown>('webapi/panel/confirmregistration', body)
}
