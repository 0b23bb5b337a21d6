/*
 * Turns the text of a link into a typed action. The text is split at its slashes, the scheme is
 * checked, and the action code then decides how the remaining parts are named. Reservation codes
 * come from a map and the others from two switches, with the links of unregistered panels handled
 * in between. Ids stay text and aren't checked here.
 */
import { percentDecoded } from './text/percentDecoded'

/**
 * Links from QR codes, room panels and the server's summaries, such as "fennoro://acme/R/123": the
 * organisation, an action code, and its parameters.
 */

export const SCAN_ACTIONS = {
  VIEW: 'view',
  CREATE: 'create',
  CHECK_IN: 'checkin',
  APPROVE: 'approve',
  END_NOW: 'endnow',
  ENROL: 'enrol',
  CONFIRM_ATTENDANCE: 'confirmattendance',
  PANEL: 'panel',
  LOCATION: 'location',
  CONTACT: 'contact',
  PANEL_REGISTER: 'panelregister',
  PANEL_CONFIRMATION: 'panelconfirmation',
} as const

type ReservationAction = 'view' | 'checkin' | 'approve' | 'endnow' | 'enrol' | 'confirmattendance'

/**
 * `action` tells which other fields exist. The two actions for unregistered panels have no
 * `dbtoken`, as their links name no organisation.
 */
export type ScannedUrlAction =
  | {
      action: ReservationAction
      dbtoken: string
      reservationid: string
      occurrencedate: string | null
    }
  | { action: 'create'; dbtoken: string; locationid: string | string[] }
  | { action: 'local'; dbtoken: string; locationids: string[] }
  | { action: 'panel'; dbtoken: string; deviceid: string; locationid: string | 0 }
  | { action: 'panelregister'; deviceid: string; devicenonce: string }
  | { action: 'panelconfirmation'; deviceid: string; devicenonce: string; hmac: string }
  | { action: 'writepaneltag'; dbtoken: string; deviceid: string }
  | { action: 'location'; dbtoken: string; locationid: string }
  | { action: 'user'; dbtoken: string; userid: string }
  | { action: 'contact'; dbtoken: string; userids: string[] }
  | { action: 'none' | 'home'; dbtoken: string }

/**
 * With a Map, a code such as `constructor` finds nothing, whereas a plain object would return an
 * inherited member.
 */
const RESERVATION_CODES = new Map<string, ReservationAction>([
  ['R', 'view'],
  ['RC', 'checkin'],
  ['RA', 'approve'],
  ['RE', 'endnow'],
  ['EN', 'enrol'],
  ['CA', 'confirmattendance'],
])

/** The link's action, or null if the text isn't an app link. */
export function parseScannedUrl(text: string): ScannedUrlAction | null {
  const [scheme = '', empty, dbtoken, code, ...parameters] = text.split('/')
  // Some codes are read with a NUL in front.
  if (scheme.replace(/^\0/, '').trim().toLowerCase() !== 'fennoro:') return null
  // The empty part lies between the two slashes. With one slash, as in "fennoro:/acme/R/1", `acme`
  // lands there and the link is refused.
  if (empty !== '' || dbtoken === undefined) return null
  const [first, second] = parameters
  // A link without parameters leads home whatever its code, so the code is known to have at least
  // one from here on.
  if (code === undefined || first === undefined) return { action: 'home', dbtoken }

  const reservationAction = RESERVATION_CODES.get(code)
  if (reservationAction) {
    // "R/123" has no second parameter and gives null, while "RC/123/" gives an empty string.
    const occurrencedate = second ?? null
    return { action: reservationAction, dbtoken, reservationid: first, occurrencedate }
  }
  switch (code) {
    case 'CR':
      return {
        action: 'create',
        dbtoken,
        locationid: second === undefined ? first : parameters,
      }
    case 'LS':
      // Doubled and trailing slashes leave empty parts: "1//2/" becomes `1` and `2`.
      return { action: 'local', dbtoken, locationids: parameters.filter(Boolean) }
    case 'P':
      // `||` also turns the empty string after a trailing slash into 0.
      return { action: 'panel', dbtoken, deviceid: first, locationid: second || 0 }
  }

  // Links of unregistered panels have the action code in place of the organisation.
  if (dbtoken === 'PR') return { action: 'panelregister', deviceid: code, devicenonce: first }
  if (dbtoken === 'PC') {
    // Decoding must follow the split: "a%2Fb%3D" becomes "a/b=", whose slash would otherwise have
    // cut the value in two.
    const hmac = percentDecoded(second ?? '')
    return { action: 'panelconfirmation', deviceid: code, devicenonce: first, hmac }
  }

  switch (code) {
    case 'WPT':
      return { action: 'writepaneltag', dbtoken, deviceid: first }
    case 'L':
      return { action: 'location', dbtoken, locationid: first }
    case 'U':
      return { action: 'user', dbtoken, userid: first }
    case 'UC':
      return { action: 'contact', dbtoken, userids: parameters.filter(Boolean) }
    case 'zoom-code':
      // A known code that asks for nothing, unlike null, which stands for a link that wasn't
      // understood.
      return { action: 'none', dbtoken }
  }
  return null
}
