/*
 * Signs people in and out and keeps the organisations that they belong to. A sign-in resolves an
 * entry or address to an organisation, finds the person in it and opens a session, whose
 * description goes back together with a cookie. Validation takes up an existing session by token
 * or cookie and answers in the same form. Organisations are created when first asked for and
 * dropped by last use, a time that is renewed both here and whenever a session is found by its
 * token.
 */
import { COOKIE_DURATION } from '@/core/codes'
import {
  Fields,
  forbidden,
  loginRequired,
  notFound,
  parseJson,
  ServerError,
  type Endpoints,
  type OpenCall,
  type OpenEndpoints,
} from '../endpoint'
import { createOrganisation, type Organisation, type OrganisationOptions } from '../organisation'
import type { Person } from '../people/people'
import { hashOf } from '../settings/profile'
import type { Session, Sessions } from './sessions'

/** Each organisation takes some megabytes of memory. */
const MOST_KEPT = 50

/** The organisations that were used last, by token. Each is created on first use. */
export class Organisations {
  private readonly known = new Map<string, Organisation>()

  constructor(
    private readonly options: Pick<OrganisationOptions, 'scale' | 'flexibleHours'>,
    /** Lets go of all else that belongs to a dropped organisation. */
    private readonly onDrop: (organisation: Organisation) => void,
  ) {}

  /** Takes a name, or the email address of one of its people. */
  find(entry: string) {
    const text = entry.trim().toLowerCase()
    const token = text
      .replace(/^.*@(demo|norvale)\.example$/, 'demo')
      .replace(/^.*@sso\.example$/, 'sso')
    // A suffix, as in "demo-anna", gives a separate copy of the demo organisation.
    if (!/^(sso|demo(-[a-z0-9-]{1,40})?)$/.test(token))
      throw notFound(`No organisation is known as “${entry}”.`)
    let organisation = this.known.get(token)
    if (!organisation) {
      // Room is made before the new organisation is added, so the map never exceeds the limit and
      // the new one can't be the one dropped.
      if (this.known.size === MOST_KEPT) this.dropOldest()
      organisation = createOrganisation({
        token,
        usesSingleSignOn: token === 'sso',
        ...this.options,
      })
      this.known.set(token, organisation)
    }
    // Set for new and known organisations alike, since dropOldest sorts by it.
    organisation.lastUse = performance.now()
    return organisation
  }

  private dropOldest() {
    const [oldest] = [...this.known.values()].toSorted((a, b) => a.lastUse - b.lastUse)
    if (!oldest) return
    // Taken out of the map before the callback runs. If its token is asked for again, find creates
    // a new organisation, without the changes made in the old one.
    this.known.delete(oldest.token)
    this.onDrop(oldest)
  }
}

/** What a sign-in or a validation tells the client about the session. */
export function describeSession({ organisation, person, zone, tokens }: Session, url: URL) {
  // The newest token is the last one, because renewing a session appends to the list.
  return {
    logintoken: tokens.at(-1),
    dbtoken: organisation.token,
    userid: person.id,
    username: person.username,
    databaseid: organisation.usesSingleSignOn ? 2 : 1,
    groupids: person.groups,
    timezonecode: zone,
    language: person.language,
    preferredEntryUrl: organisation.token,
    profile_hash: hashOf(person.profile),
    trackingtoken: `${organisation.token}-${person.id}`,
    trackingurl: `${url.origin}/demo/usage`,
  }
}

/**
 * Shared by password login, validation and single sign-on, so that they all return the same
 * description. The body's cookieduration decides whether the cookie lasts 30 days or has no
 * Max-Age, in which case it ends with the browser session.
 */
export function signedIn(sessions: Sessions, session: Session, { url, body }: OpenCall) {
  return Response.json(describeSession(session, url), {
    headers: { 'set-cookie': sessions.cookieFor(session, body.number('cookieduration')) },
  })
}

/**
 * Ignores letter case and outer spaces, and matches the username as well as each email address.
 * Contacts are left out, so they can't sign in by address.
 */
export function findByAddress({ people }: Organisation, address: string) {
  const wanted = address.trim().toLowerCase()
  return [...people.values()].find(
    ({ isContact, username, emails }) =>
      !isContact && [username, ...emails].some((known) => known.toLowerCase() === wanted),
  )
}

export function signInEndpoints(organisations: Organisations, sessions: Sessions): OpenEndpoints {
  function open(call: OpenCall, organisation: Organisation, person: Person) {
    const session = sessions.open(organisation, person, call.body.text('timezone'))
    return signedIn(sessions, session, call)
  }

  function login(call: OpenCall) {
    const organisation = organisations.find(call.body.text('dbtoken'))
    const person = findByAddress(organisation, call.body.text('usernameOrEmail'))
    // An unknown address and a wrong password share one message, so the answer doesn't tell which
    // of them was wrong.
    if (!person || person.password !== call.body.text('password')) {
      throw new ServerError(
        'This email address and password don’t belong together. Please check both.',
        'VX3.AuthenticationException',
        401,
      )
    }
    return open(call, organisation, person)
  }

  function remindOfPassword({ body }: OpenCall) {
    // The first entry that isn't empty decides the organisation. An unknown one still throws, so
    // the equal response below concerns just the people within a known organisation.
    const entry = body.text('token') || body.text('entryDomain') || body.text('email')
    const organisation = organisations.find(entry)
    const person = findByAddress(organisation, body.text('email'))
    // Same response either way, so that it doesn't reveal who has an account.
    if (!person) return {}
    // Resets the password at once instead of sending the current one, so login accepts the new one
    // from here on.
    person.password = 'demo'
    organisation.mails.push({
      to: person.email,
      subject: 'Your password',
      text: 'Your password has been reset to “demo”. You can choose a new one in the settings.',
    })
    return {}
  }

  return {
    'Services/SettingsWS.svc/LoginPreLoaded': ({ body }) => {
      // May be a name or an email address, and asking is enough to create the organisation. Only
      // an address is returned as Email.
      const entry = body.text('entryDomain')
      const { token, usesSingleSignOn } = organisations.find(entry)
      return {
        Token: token,
        Email: entry.includes('@') ? entry.trim() : '',
        // The token resolves to this same server. The client stores it for the next visit.
        PreferredEntryUrl: token,
        ...(usesSingleSignOn && { Tenant: 'norvale-identity', alwaysusesso: false }),
      }
    },
    'Services/UsersWS.svc/Login': login,
    'Services/PanelWs.svc/Login': login,
    'Services/UsersWS.svc/ValidateLoginToken': (call) => {
      // A token that was sent must be valid, or the client has to log in again. Without one, the
      // cookie decides, and finding no session that way is not an error.
      const token = call.body.text('token')
      const session = token ? sessions.find(token) : sessions.ofBrowser(call.headers)
      if (!session && token) throw loginRequired()
      // Nobody was signed in here before.
      if (!session) return undefined
      // Moves the session to the device's present zone before it is described. An empty value
      // leaves the zone as it is.
      sessions.moveTo(session, call.body.text('timezone'))
      return signedIn(sessions, session, call)
    },
    'Services/SettingsWS.svc/JwtTokenExchange': (call) => {
      // The stand-in for the identity provider's signature is the word "demo".
      const [, payload = '', signature] = call.body.text('jwt').split('.')
      if (signature !== 'demo') throw forbidden('This sign-on token is not signed by “demo”.')
      const claims = new Fields(parseJson(readBase64Url(payload)))
      // The first verified address takes precedence, and upn is used when there is none. The
      // domain of the address also selects the organisation.
      const address = String(claims.list('verified_primary_email')[0] ?? claims.text('upn'))
      const organisation = organisations.find(address)
      const person = findByAddress(organisation, address)
      if (!person) throw notFound(`${address} has no account here.`)
      return open(call, organisation, person)
    },
    'Services/UsersWS.svc/SendPasswordReminderForEmail': remindOfPassword,
    'webapi/send-password-reminder': remindOfPassword,
  }
}

function readBase64Url(text: string) {
  try {
    // atob knows just the standard alphabet, so the two URL-safe characters are swapped back
    // first. It returns one character per byte, so the bytes are then decoded as UTF-8: "w6k"
    // gives two bytes, which make one "é".
    const bytes = atob(text.replaceAll('-', '+').replaceAll('_', '/'))
    return new TextDecoder().decode(Uint8Array.from(bytes, (byte) => byte.charCodeAt(0)))
  } catch {
    // atob throws on malformed input, which is turned into an empty text here.
    return ''
  }
}

export function signOutEndpoints(sessions: Sessions): Endpoints {
  return {
    'Services/UsersWS.svc/Logout2': ({ session, organisation, url }) => {
      // Removes all tokens of the session, including older ones from before a renewal. Passing
      // undefined to cookieFor below gives Max-Age=0, which makes the browser delete its cookie.
      sessions.close(session)
      const endsSingleSignOn = organisation.usesSingleSignOn
      return Response.json(
        {
          ssoterminated: endsSingleSignOn,
          ...(endsSingleSignOn && { logouturl: `${url.origin}/demo/identity/signed-out` }),
        },
        { headers: { 'set-cookie': sessions.cookieFor(undefined, COOKIE_DURATION.SHORT) } },
      )
    },
  }
}
