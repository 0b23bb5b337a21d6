/*
 * Plays an identity provider and the booking server's side of the sign-on with it. The client asks
 * for a login URL, the person is chosen on that page, and two redirects carry a code back to the
 * client, which exchanges it for a session. The steps share one SignOn record, found by a random
 * id that travels along in the URLs, and they depend on this order: without a choice there is no
 * code to exchange.
 */
import { MINUTE } from '../dates'
import { forbidden, notFound, type OpenCall, type OpenEndpoints } from '../endpoint'
import { escapeHtml, htmlPage } from '../pages/htmlPage'
import type { Organisation } from '../organisation'
import type { Sessions } from './sessions'
import { signedIn, type Organisations } from './signIn'

interface SignOn {
  organisation: Organisation
  /** The client's return URL, with placeholders such as `{oauthcode}`. */
  returnpath: string
  /**
   * In milliseconds, as from Date.now. It is set once at the start, so later steps don't extend
   * the ten minutes.
   */
  until: number
  /** The user chosen on the identity page, and the authorisation code issued for them. */
  person?: number
  code?: string
}

/** A mock identity provider: a page that asks who you are and redirects back with a code. */
export function singleSignOnEndpoints(
  organisations: Organisations,
  sessions: Sessions,
): OpenEndpoints {
  const signOns = new Map<string, SignOn>()

  function find(id: string) {
    const signOn = signOns.get(id)
    if (!signOn || signOn.until < Date.now()) {
      throw notFound('This sign-on took too long. Please start again.')
    }
    return signOn
  }

  function exchangeCode(call: OpenCall) {
    const id = call.body.text('id')
    const { organisation, code, person = 0 } = find(id)
    const user = organisation.people.get(person)
    const isRight =
      code === call.body.text('code') && organisation.token === call.body.text('token')
    // Before a person is chosen, code is undefined and the exchange is refused. The token must
    // also belong to the organisation that began the sign-on.
    if (!code || !user || !isRight) throw forbidden('This sign-on code is not valid.')
    // Deleted once the checks have passed, so a code opens just one session.
    signOns.delete(id)
    return signedIn(sessions, sessions.open(organisation, user, ''), call)
  }

  return {
    'Services/OAuthWS.svc/MsSsoLoginUrl': ({ body, url }) => {
      const organisation = organisations.find(body.text('token'))
      const returnpath = body.text('returnpath')
      if (!organisation.usesSingleSignOn) {
        throw forbidden(`${organisation.name} doesn’t use single sign-on here.`)
      }
      // Never redirect the code to another origin.
      if (!returnpath.startsWith(`${url.origin}/`))
        throw forbidden('This return address is unknown.')
      const id = crypto.randomUUID()
      signOns.set(id, { organisation, returnpath, until: Date.now() + 10 * MINUTE })
      return `${url.origin}/demo/identity/${id}`
    },
    'Services/OAuthWS.svc/VerifyCode': exchangeCode,
    'Services/OAuthWS.svc/GetLoginResponse': exchangeCode,

    'GET demo/identity/signed-out': () =>
      htmlPage(
        'Signed out',
        '<p>You are signed out of Norvale Identity. You can close this page.</p>',
      ),
    'GET demo/identity/*': ({ rest }) => {
      const { organisation } = find(rest)
      // Ids that the organisation doesn't have are skipped, as flatMap drops the empty arrays.
      const people = [1, 2, 3].flatMap((id) => organisation.people.get(id) ?? [])
      const choices = people.map(
        ({ id, name, email }) =>
          `<button name="person" value="${id}"><b>${escapeHtml(name)}</b>${escapeHtml(email)}</button>`,
      )
      return htmlPage(
        'Who are you?',
        `<form method="post" action="/demo/identity/${escapeHtml(rest)}">${choices.join('')}</form>`,
      )
    },
    'demo/identity/*': ({ rest, body, url }) => {
      const signOn = find(rest)
      signOn.person = body.number('person')
      // Choosing again replaces the code, so the earlier one stops working.
      signOn.code = crypto.randomUUID()
      return redirect(`${url.origin}/oauthresp.aspx?state=${rest}&code=${signOn.code}`)
    },
    'GET oauthresp.aspx': ({ url }) => {
      const id = url.searchParams.get('state') ?? ''
      const { organisation, returnpath } = find(id)
      // The code is merely passed on here, and exchangeCode compares it later.
      const values: Record<string, string> = {
        oauthtoken: organisation.token,
        oauthurl: url.origin,
        oauthcode: url.searchParams.get('code') ?? '',
        oauthid: id,
      }
      // Encoding keeps each value within one path segment: the slashes of the origin become %2F.
      // Unknown placeholders become empty.
      return redirect(
        returnpath.replace(/\{(\w+)\}/g, (_, name) => encodeURIComponent(values[name] ?? '')),
      )
    },
  }
}

/**
 * Status 303 makes the browser continue with GET after the posted form, which oauthresp.aspx
 * needs.
 */
function redirect(location: string) {
  return new Response(null, { status: 303, headers: { location } })
}
