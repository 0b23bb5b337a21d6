import { COOKIE_DURATION } from '@/core/codes'
import { toIso } from '../dates'
import { forbidden, notFound, type Call, type Endpoints, type OpenEndpoints } from '../endpoint'
import type { Organisation } from '../organisation'
import type { Person } from '../people/people'
import { CHECK_IN_LEAD } from '../reservations/occurrenceRecord'
import { toClock } from '../zones'
import type { Sessions } from './sessions'
import { describeSession } from './signIn'

/** A room panel and the state of its registration, which is done with a phone. */
interface Panel {
  organisation: Organisation
  /** The user who registers it. */
  person: Person
  devicenonce: string
  phonenonce: string
  /** The panel's second nonce. The first caller sets it, and later ones must match it. */
  devicenonce2?: string
  authcode: string
  hmac: string
  hmac2: string
  hmac3: string
  locations: number[]
  isConfirmed: boolean
}

/** Panels by their device ids. */
export type Panels = Map<string, Panel>

/** The endpoints that a panel polls until a phone has registered and then confirmed it. */
export function openPanelEndpoints(sessions: Sessions, panels: Panels): OpenEndpoints {
  return {
    'webapi/panel/checkregistration': ({ body }) => {
      const panel = panels.get(body.text('deviceid'))
      if (!panel || (body.has('devicenonce') && body.text('devicenonce') !== panel.devicenonce)) {
        return {}
      }
      panel.devicenonce2 ??= body.text('devicenonce2')
      if (body.text('devicenonce2') !== panel.devicenonce2) return {}
      const { authcode, hmac, hmac2, hmac3, organisation } = panel
      return {
        authcode,
        hmac,
        hmac2,
        hmac3,
        dbtoken: organisation.token,
        preferredentryurl: organisation.token,
      }
    },
    'webapi/panel/checkconfirmation': ({ body, url }) => {
      const panel = panels.get(body.text('deviceid'))
      const proofs = ['devicenonce2', 'authcode', 'hmac2', 'hmac3'] as const
      if (!panel || proofs.some((name) => body.text(name) !== panel[name])) {
        throw forbidden('This panel is not registered.')
      }
      if (!panel.isConfirmed) return undefined
      const session = sessions.open(panel.organisation, panel.person, '')
      return Response.json(describeSession(session, url), {
        headers: { 'set-cookie': sessions.cookieFor(session, COOKIE_DURATION.LONG) },
      })
    },
  }
}

/** The endpoints that phones call to register panels and cards, and to resolve scanned codes. */
export function panelEndpoints(panels: Panels): Endpoints {
  return {
    'webapi/panel/register': ({ organisation, me, body }) => {
      panels.set(body.text('deviceid'), {
        organisation,
        person: me,
        devicenonce: body.text('devicenonce'),
        phonenonce: body.text('phonenonce'),
        authcode: crypto.randomUUID(),
        hmac: crypto.randomUUID(),
        hmac2: crypto.randomUUID(),
        hmac3: crypto.randomUUID(),
        locations: [],
        isConfirmed: false,
      })
      return {}
    },
    'webapi/panel/confirmregistration': ({ me, body }) => {
      const panel = panels.get(body.text('deviceid'))
      const proofs = ['devicenonce', 'phonenonce', 'hmac'] as const
      if (!panel || panel.person !== me || proofs.some((name) => body.text(name) !== panel[name])) {
        throw forbidden('This confirmation doesn’t belong to the panel that you scanned first.')
      }
      panel.locations = body.numbers('locations')
      panel.isConfirmed = true
      return {}
    },
    'Services/PanelWS.svc/QrCodeScanned': (call) => {
      const [location] = panels.get(call.body.text('deviceId'))?.locations ?? []
      return codeFor(call, location ?? call.body.number('locationId'))
    },
    'Services/LocationsWS.svc/QrCodeScanned': (call) =>
      codeFor(call, call.body.number('locationId')),
    'Services/PanelWS.svc/RegisterCard': ({ organisation, me, body }) => {
      const card = body.text('carduid')
      const isTaken = [...organisation.people.values()].some(
        (person) => person !== me && person.cards.has(card),
      )
      if (!card || isTaken) return false
      me.cards.add(card)
      return true
    },
  }
}

/** The link for a scanned place: check in to or view the user's reservation, or else book it. */
function codeFor({ organisation, me, session }: Call, location: number) {
  const place = organisation.places.get(location)
  if (!place) throw notFound('This code belongs to no place here. Please scan another one.')
  // A whole building or floor: there is nothing to do with it.
  if (place.category) return undefined
  const now = Date.now()
  const mine = organisation.book
    .holders([location], now, now + CHECK_IN_LEAD)
    .map(({ occurrence }) => occurrence)
    .find(({ details }) => details.attendees.some(({ userid }) => userid === me.id))
  if (!mine) return `fennoro://${organisation.token}/CR/${location}`
  const code = mine.checkedinby ? 'R' : 'RC'
  const date = toIso(toClock(mine.date, session.zone))
  return `fennoro://${organisation.token}/${code}/${mine.reservation.id}/${date}`
}
