import { rowsOf } from '../records/lists'
import { toHeaderText } from './headerText'
import { host, type OpenChange } from '../host'
import { HOSTDOMAIN } from './hostDomain'

export const APP_VERSION = '2.40.143'

export const HTTP_METHODS = { POST: 'POST', GET: 'GET' } as const

export const HTTP_HEADERS = {
  CONTENT_TYPE: 'Content-Type',
  APPLICATION_JSON: 'application/json',
  VERSION: 'fennoro-version',
  AUTH_TOKEN: 'auth_token',
  DELEGATE: 'fennoro-delegateRequest',
  ORVANTA: 'orvanta_context',
  VX3_ACTION_SIG: 'vx3_actionsig',
} as const

export const CONTEXT_VALUES = { VX3_PUBLIC: 'vx3_public' } as const

export type HeaderRecord = Record<string, string>

/** Timeouts in milliseconds. Writes get longer: without a response, their outcome is unknown. */
const PATIENCE = { read: 30_000, change: 60_000 }

export interface RequestOptions extends RequestInit {
  headers: HeaderRecord
  /** A write request; it gets the longer timeout. */
  isChange?: boolean
  /** The user waits for this write, and must be told if the session ends before it is done. */
  isAwaited?: boolean
  /** Needs no login, so it isn't aborted when the session ends. */
  isPublic?: boolean
  /** A successful response that isn't JSON resolves to undefined instead of failing. */
  isLenient?: boolean
  /** Like `isLenient`, but only for plain text such as "OK", not for HTML. */
  acceptsText?: boolean
  /** The response, if `index.html` has already sent this request. */
  begun?: Promise<Response>
}

/** What a refused call rejects with, as the server sent it. */
export interface ServerError {
  /** The HTTP status. */
  status?: number
  type?: string
  message?: string
  /** The translation key of the reason. */
  keyMap?: string
}

/** The response didn't come from the API: usually it is a proxy's or captive portal's page. */
export class NoAnswerError extends Error {
  constructor(readonly status: number) {
    super(`The server's answer can't be read (status ${status})`)
  }
}

/**
 * Whether a failure leaves the request's outcome unknown: any `Error` (the server's refusals are
 * plain objects), or a 408 or 5xx, which may come from a gateway or after the work was done.
 */
export function isAnswerLost(failure: unknown) {
  if (isLoginRequired(failure)) return false
  const { status = 0 } = (failure ?? {}) as ServerError
  return failure instanceof Error || status === 408 || status >= 500
}

const LOGIN_REQUIRED = 'VX3.LoginRequiredException'

export function isLoginRequired(failure: unknown) {
  return (failure as ServerError | undefined)?.type === LOGIN_REQUIRED
}

/** For a write whose response doesn't say whether it succeeded. */
export class UnknownOutcomeError extends Error {}

/**
 * Failures of writes whose outcome is unknown. A set, not a flag on the failure, because scripts
 * and statecharts get failures exactly as the server sent them.
 */
const lostChanges = new WeakSet<object>()

/** Whether a change has failed in a way that leaves open if the server has made it. */
export function isOutcomeUnknown(failure: unknown) {
  return failure instanceof UnknownOutcomeError || lostChanges.has(failure as object)
}

/** The conditions, order and page of a reporting read. */
export interface ReportQuery {
  filter?: { field: string; operator: 'anyof'; values: unknown[]; includenull?: boolean }[]
  search?: { fields: string[]; values: string[] }
  fields?: string[]
  orderBy?: string
  orderType?: string
  pageCount?: number
  pageOffset?: number
  withCount?: boolean
}

export interface Report<Row> {
  view?: Row[] | null
  /** Only when the query asked for it. */
  rowcount?: number
}

/** Requests a path on the booking server, or a full https:// URL on any server. */
export function request<Answer>(path: string, options: RequestOptions, raw?: false): Promise<Answer>
export function request(path: string, options: RequestOptions, raw: true): Promise<Response>
export function request(path: string, options: RequestOptions, raw = false) {
  const address = path.startsWith('https://') ? path : `${HOSTDOMAIN.value ?? ''}/${path}`
  return raw ? withinLogin(address, options, async (response) => response) : send(address, options)
}

/** A call that may be made without being signed in. */
export function post<Answer>(path: string, body: object = {}, headers: HeaderRecord = {}) {
  return request<Answer>(path, publicOptions(body, headers))
}

/** A read from Services/ or Listener/, which expect the login token in the body. */
export function service<Answer>(path: string, fields: object = {}) {
  return request<Answer>(path, serviceOptions(fields))
}

/** Like `service`, for writes. */
export function serviceChange<Answer>(path: string, fields: object = {}) {
  return request<Answer>(path, { ...serviceOptions(fields), isChange: true, isAwaited: true })
}

/** A read from webapi/, which expects the login token in the headers. */
export function webapi<Answer>(path: string, body: object = {}, headers: HeaderRecord = {}) {
  return request<Answer>(path, webapiOptions(body, headers))
}

/** Like `webapi`, for writes. */
export function webapiChange<Answer>(path: string, body: object = {}, headers: HeaderRecord = {}) {
  return request<Answer>(path, { ...webapiOptions(body, headers), isChange: true, isAwaited: true })
}

export function get<Answer>(path: string, headers: HeaderRecord = {}) {
  return request<Answer>(path, getOptions(addHeaderAuthToken({ ...headers })))
}

export function report<Row>(view: string, query: ReportQuery = {}) {
  return get<Report<Row>>(reportPath(view), {
    [HTTP_HEADERS.ORVANTA]: CONTEXT_VALUES.VX3_PUBLIC,
    ...reportHeaders(query),
  })
}

export async function reportRows<Row>(view: string, query?: ReportQuery) {
  const answer = await report<Row>(view, query)
  return rowsOf(answer.view ?? null)
}

export function anyOf(field: string, values: unknown[]) {
  return { field, operator: 'anyof' as const, values }
}

/** Sends to a full address, and rejects with the server's error object when it refuses. */
export function send<Answer>(address: string, options: RequestOptions): Promise<Answer> {
  return withinLogin(address, options, (response) => readAnswer<Answer>(response, options))
}

/** The requests in flight that have `isAwaited` set. */
const awaited = new Set<RequestOptions>()

/**
 * Ties a request to the current login. When that ends, the request is aborted and rejects at once,
 * before anyone else signs in. So no late response, token or cookie reaches the next user, and no
 * late "login required" error signs them out.
 */
async function withinLogin<Answer>(
  address: string,
  options: RequestOptions,
  read: (response: Response) => Promise<Answer>,
) {
  const login = options.isPublic ? undefined : host().authkit().loginSignal
  if (options.isAwaited) awaited.add(options)
  try {
    login?.throwIfAborted()
    const answer = await read(await sendRaw(address, options, login))
    login?.throwIfAborted()
    return answer
  } catch (failure) {
    if (login?.aborted) throw { type: LOGIN_REQUIRED, status: 401 } satisfies ServerError
    if (isLoginRequired(failure) && !options.isPublic)
      host().authkit().loginRequired(openChange(options))
    if (options.isChange && isAnswerLost(failure)) lostChanges.add(failure as object)
    throw failure
  } finally {
    awaited.delete(options)
  }
}

function openChange(refused: RequestOptions): OpenChange | undefined {
  if (!awaited.size) return undefined
  return awaited.size === 1 && awaited.has(refused) ? 'refused' : 'unanswered'
}

async function readAnswer<Answer>(response: Response, options: RequestOptions) {
  const text = await response.text()
  const answer = parse(text)
  const isPage = text.trimStart().startsWith('<')
  if (response.ok) {
    const mayBeUnread = options.isLenient || (options.acceptsText && !isPage)
    // Many calls succeed with an empty body.
    if (answer === undefined && text.trim() && !mayBeUnread)
      throw new NoAnswerError(response.status)
    return answer as Answer
  }
  if (isPage) throw new NoAnswerError(response.status)
  throw { ...readError(answer ?? text), status: response.status }
}

function sendRaw(address: string, options: RequestOptions, login?: AbortSignal) {
  const begun = options.begun ?? takeFirstRead(address, options)
  if (begun) return begun
  const limit =
    options.signal ?? AbortSignal.timeout(options.isChange ? PATIENCE.change : PATIENCE.read)
  const signal = login ? AbortSignal.any([limit, login]) : limit
  const headers = Object.entries(options.headers).map(([name, value]): [string, string] => [
    name,
    toHeaderText(value),
  ])
  return fetch(address, { ...options, signal, headers })
}

declare global {
  interface Window {
    /** Responses that `index.html` has prefetched from its origin, by path, body and headers. */
    firstReads?: Map<string, Promise<Response>>
  }
}

/** Returns a prefetched response only once: a repeated request needs a fresh one. */
function takeFirstRead(address: string, { body, headers }: RequestOptions) {
  const firstReads = typeof window === 'undefined' ? undefined : window.firstReads
  if (!firstReads) return undefined
  const { [HTTP_HEADERS.CONTENT_TYPE]: _, [HTTP_HEADERS.VERSION]: __, ...own } = headers
  const path = address.replace(`${location.origin}/`, '')
  const key = [path, body, ...Object.values(own)].join()
  const answer = firstReads.get(key)
  firstReads.delete(key)
  return answer
}

export function postOptions(body: unknown = {}, headers: HeaderRecord = {}): RequestOptions {
  return {
    method: HTTP_METHODS.POST,
    headers: {
      [HTTP_HEADERS.CONTENT_TYPE]: HTTP_HEADERS.APPLICATION_JSON,
      [HTTP_HEADERS.VERSION]: APP_VERSION,
      ...headers,
    },
    body: JSON.stringify(body),
  }
}

export function publicOptions(body: unknown, headers: HeaderRecord = {}): RequestOptions {
  return { ...postOptions(body, headers), isPublic: true }
}

function serviceOptions(fields: object) {
  return postOptions({ ...fields, token: host().authkit().token })
}

function webapiOptions(body: object, headers: HeaderRecord) {
  return postOptions(body, addHeaderAuthToken({ ...headers }))
}

export function getOptions(headers: HeaderRecord): RequestOptions {
  return { ...postOptions({}, headers), method: HTTP_METHODS.GET, body: undefined }
}

export function addHeaderAuthToken(headers: HeaderRecord) {
  headers[HTTP_HEADERS.AUTH_TOKEN] ??= host().authkit().token
  return headers
}

/** The token header, plus the delegate header when acting for another user. */
export function delegateAuthHeader(): HeaderRecord {
  const { primaryUserId, targetUserId } = host().user()
  return {
    ...(targetUserId &&
      targetUserId !== primaryUserId && { [HTTP_HEADERS.DELEGATE]: String(targetUserId) }),
    [HTTP_HEADERS.AUTH_TOKEN]: host().authkit().token,
  }
}

export function reportPath(view: string) {
  return `webapi/reporting/getdata/${view}`
}

function reportHeaders(query: ReportQuery): HeaderRecord {
  const values = {
    filter: query.filter && JSON.stringify(query.filter),
    'searchterm.fields': query.search?.fields.join(),
    // Commas separate the values, so one inside a value becomes the wildcard.
    'searchterm.values': query.search?.values.map((value) => value.replaceAll(',', '%')).join(),
    fields: query.fields?.join(),
    'order.orderby': query.orderBy,
    'order.ordertype': query.orderType,
    'pagination.count': query.pageCount,
    'pagination.offset': query.pageOffset,
    withcount: query.withCount,
  }
  const given = Object.entries(values).filter(([, value]) => value !== undefined)
  return Object.fromEntries(given.map(([name, value]) => [name, String(value)]))
}

function readError(answer: unknown): ServerError {
  if (typeof answer === 'object' && answer) return answer
  return answer ? { message: String(answer) } : {}
}

/** Nothing for a text that isn't JSON. */
function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}
