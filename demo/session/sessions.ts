import { COOKIE_DURATION } from '@/core/codes'
import type { Organisation } from '../organisation'
import type { Person } from '../people/people'
import { isZone, zoneOfSignature } from '../zones'

export interface Session {
  organisation: Organisation
  person: Person
  /** The server's code of the zone in which the person is now. */
  zone: string
  /** Changed settings bring a new token; requests that are under way still have the old one. */
  tokens: string[]
}

const cookie = 'booking_session'

/** Scripts in a page can't use cookie headers, so there the server remembers the token itself. */
const isInPage = 'document' in globalThis

export class Sessions {
  private readonly byToken = new Map<string, Session>()
  private remembered = ''

  find(token: string) {
    const session = this.byToken.get(token)
    if (session) session.organisation.lastUse = performance.now()
    return session
  }

  open(organisation: Organisation, person: Person, clock: string) {
    const session = { organisation, person, zone: person.zone, tokens: [] }
    this.moveTo(session, clock)
    this.renew(session)
    return session
  }

  renew(session: Session) {
    const token = crypto.randomUUID()
    session.tokens.push(token)
    this.byToken.set(token, session)
    return token
  }

  close(session: Session) {
    for (const token of session.tokens) this.byToken.delete(token)
    this.remembered = ''
  }

  closeAll(organisation: Organisation) {
    for (const [token, session] of this.byToken)
      if (session.organisation === organisation) this.byToken.delete(token)
  }

  /** Sets the session's time zone from a zone code or a device's zone signature. */
  moveTo(session: Session, clock: string) {
    if (isZone(clock)) session.zone = clock
    else if (clock) session.zone = zoneOfSignature(clock, session.person.zone) ?? session.zone
  }

  /** The session that the request's cookie refers to. */
  ofBrowser(headers: Headers) {
    const sent = headers.get('cookie')?.match(new RegExp(`${cookie}=([^;]+)`))?.[1]
    return this.find(sent ?? this.remembered)
  }

  /** The cookie that brings a session back after a reload. */
  cookieFor(session: Session | undefined, duration: number) {
    const token = session?.tokens.at(-1) ?? ''
    if (isInPage) this.remembered = token
    const age = !token ? 0 : duration === COOKIE_DURATION.LONG ? 30 * 24 * 3600 : undefined
    const until = age === undefined ? '' : `; Max-Age=${age}`
    return `${cookie}=${token}; Path=/; HttpOnly; SameSite=Lax${until}`
  }
}
