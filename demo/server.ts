/*
 * Joins the endpoint groups of the other modules into a booking server that keeps its data in
 * memory and turns a Request into a Response. The path is matched first against the open
 * endpoints, then against those that need a session, for which the token is resolved to a person
 * and an organisation. Handlers return a value or throw a ServerError, and fetch makes a response
 * of either. Sessions, panels and organisations are created once per server and shared by the
 * groups, so dropping an organisation has to clear the other two as well.
 */
import {
  Fields,
  forbidden,
  loginRequired,
  notFound,
  parseJson,
  ServerError,
  type Call,
  type Endpoints,
  type OpenCall,
  type OpenEndpoints,
} from './endpoint'
import { DeskRuns } from './auto-booking/deskRuns'
import { deskWishEndpoints } from './auto-booking/deskWishEndpoints'
import { chatEndpoints } from './chats/chatEndpoints'
import { codePages } from './pages/codes'
import { mailPage } from './pages/mail'
import { reportPages } from './pages/reports'
import { colleagueEndpoints } from './people/colleagues'
import type { OrganisationOptions } from './organisation'
import { groupEndpoints, groupViews } from './people/groupEndpoints'
import { peopleEndpoints, peopleViews } from './people/peopleEndpoints'
import { workStatusEndpoints } from './people/workStatus'
import { phonePages } from './phone/phonePages'
import { pictureEndpoints } from './pictures'
import { placeEndpoints, placeViews } from './places/placeEndpoints'
import { viewEndpoints } from './views'
import { reservationActions } from './reservations/actions'
import { actionEndpoints } from './reservations/invitations'
import { reservationReads } from './reservations/readEndpoints'
import { restlessHosts } from './reservations/restlessHosts'
import { schedulerEndpoints } from './reservations/schedulerEndpoints'
import { seriesEndpoints } from './reservations/seriesEndpoints'
import { suggestionEndpoints } from './reservations/suggestions'
import { languageEndpoints, openLanguageEndpoints } from './session/languages'
import { openPanelEndpoints, panelEndpoints, type Panels } from './session/panels'
import { Sessions } from './session/sessions'
import { Organisations, signInEndpoints, signOutEndpoints } from './session/signIn'
import { singleSignOnEndpoints } from './session/singleSignOn'
import { profileEndpoints } from './settings/profile'
import { scriptEndpoints } from './settings/scripts'
import { settingsEndpoints, settingsViews } from './settings/settings'
import { usageEndpoints } from './pages/usage'

export interface DemoServer {
  /** Answers one request as the booking server would. */
  fetch: (request: Request) => Promise<Response>
  /** Runs automatic desk booking, whose progress goes out over a web socket. */
  deskRuns: DeskRuns
}

/**
 * Apart from restless, these options are handed on to each organisation that the server creates.
 */
export interface DemoOptions extends Pick<OrganisationOptions, 'scale' | 'flexibleHours'> {
  /** Colleagues move a meeting now and then while a client is polling. */
  restless?: boolean
}

/** The demo organisation's booking server, with its data in memory. */
export function createDemoServer({ restless = false, ...options }: DemoOptions = {}): DemoServer {
  const sessions = new Sessions()
  const panels: Panels = new Map()
  // Runs when the store of organisations is full and lets one go. Without it, old tokens and
  // panels would still lead to the dropped organisation and keep its data in memory.
  const organisations = new Organisations(options, (dropped) => {
    sessions.closeAll(dropped)
    for (const [id, { organisation }] of panels) if (organisation === dropped) panels.delete(id)
  })

  const findOpen = createRouter<OpenEndpoints[string]>({
    ...signInEndpoints(organisations, sessions),
    ...singleSignOnEndpoints(organisations, sessions),
    ...openLanguageEndpoints(organisations),
    ...openPanelEndpoints(sessions, panels),
    ...pictureEndpoints(organisations),
    ...mailPage(organisations),
    ...reportPages(sessions),
    ...codePages(organisations, panels),
    ...phonePages(organisations),
    ...usageEndpoints(organisations),
  })
  // Where two groups define the same path, the one spread later wins, so their order matters. If
  // restless is false, spreading false adds nothing.
  const find = createRouter<Endpoints[string]>({
    ...signOutEndpoints(sessions),
    ...languageEndpoints(sessions),
    ...settingsEndpoints(sessions),
    ...profileEndpoints,
    ...panelEndpoints(panels),
    ...peopleEndpoints,
    ...groupEndpoints,
    ...workStatusEndpoints,
    ...colleagueEndpoints,
    ...placeEndpoints,
    ...reservationReads,
    ...reservationActions,
    ...seriesEndpoints,
    ...schedulerEndpoints,
    ...(restless && restlessHosts()),
    ...suggestionEndpoints,
    ...actionEndpoints,
    ...deskWishEndpoints,
    ...scriptEndpoints,
    ...chatEndpoints(),
    ...viewEndpoints({ ...settingsViews, ...peopleViews, ...groupViews, ...placeViews }),
  })

  async function answer(request: Request) {
    const url = new URL(request.url)
    // Open endpoints come first, so a path that is in both routers is answered without a session.
    const open = findOpen(request.method, url.pathname)
    const call: OpenCall = {
      url,
      headers: request.headers,
      body: await readBody(request),
      rest: '',
    }
    if (open) return open.handle({ ...call, rest: open.rest })
    const found = find(request.method, url.pathname)
    if (!found) throw notFound(`Unknown address ${request.method} ${url.pathname}`)
    return found.handle({ ...signedInCall(call), rest: found.rest })
  }

  function signedInCall(call: OpenCall): Call {
    // An empty header counts as missing here and falls back to the token in the body.
    const token = call.headers.get('auth_token') || call.body.text('token')
    const session = sessions.find(token)
    if (!session) throw loginRequired()
    const { organisation, person: me } = session
    // A missing header becomes 0 and a malformed one NaN, and both fall back to the user's own id.
    const delegate = Number(call.headers.get('fennoro-delegaterequest')) || me.id
    const person = organisation.people.get(delegate)
    // An unknown id and a person who hasn't made this user a delegate get the same refusal.
    // Without delegation, both variables hold the same object, so the check passes.
    if (!person || (person !== me && !person.delegateTo.includes(me.id))) {
      throw forbidden('You can’t act for this person.')
    }
    return { ...call, organisation, session, me, person }
  }

  return {
    deskRuns: new DeskRuns(sessions),
    async fetch(request) {
      try {
        // The await must stay inside the try, or a rejected answer would bypass the catch below.
        const result: unknown = await answer(request)
        if (result instanceof Response) return result
        // Response.json would throw on undefined, so handlers without a result get an empty body.
        // A result of false is still sent as JSON.
        return result === undefined ? new Response(null) : Response.json(result)
      } catch (error) {
        if (!(error instanceof ServerError)) throw error
        const { type, message, status } = error
        const title = status === 403 ? 'You aren’t allowed to do that.' : 'That isn’t possible.'
        return Response.json({ type, title, message, ErrorMessage: message }, { status })
      }
    },
  }
}

/** Finds a handler by method and path, whatever their letter case. */
function createRouter<Handler>(endpoints: Record<string, Handler>) {
  const handlers = new Map(
    Object.entries(endpoints).map(([path, handle]) => [
      (path.startsWith('GET ') ? path : `POST ${path}`).toLowerCase(),
      handle,
    ]),
  )
  return (method: string, pathname: string) => {
    const path = pathname.replace(/^\/+|\/+$/g, '')
    const segments = path.split('/')
    for (let length = segments.length; length; length--) {
      const isWhole = length === segments.length
      const start = segments.slice(0, length).join('/')
      const handle = handlers.get(`${method} ${start}${isWhole ? '' : '/*'}`.toLowerCase())
      if (handle) return { handle, rest: segments.slice(length).join('/') }
    }
    return undefined
  }
}

/** Parses the body as JSON (from the client) or as form data (from HTML forms). */
async function readBody(request: Request) {
  // A body can be read just once, so it is taken as text and then interpreted. A form body such as
  // person=2 becomes an object with text values, and the last of several equal names wins.
  const text = await request.text()
  return new Fields(parseJson(text) ?? Object.fromEntries(new URLSearchParams(text)))
}
