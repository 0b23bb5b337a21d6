import { fromIso, fromWire } from './dates'
import type { Organisation } from './organisation'
import type { Person } from './people/people'
import type { Session } from './session/sessions'

/** One request of a signed-in person. */
export interface Call extends OpenCall {
  organisation: Organisation
  session: Session
  /** Who is signed in. */
  me: Person
  /** The acting user: `me`, or the person that `me` is a delegate for. */
  person: Person
}

/** A request that needs no sign-in. */
export interface OpenCall {
  url: URL
  headers: Headers
  body: Fields
  /** The part of the URL that matches the `*` at the end of an endpoint's path. */
  rest: string
}

/** Handlers by path. A path stands for POST unless it begins with "GET ". */
export type Endpoints = Record<string, (call: Call) => unknown>
export type OpenEndpoints = Record<string, (call: OpenCall) => unknown>

export class ServerError extends Error {
  constructor(
    message: string,
    readonly type = 'VX3.RequestException',
    readonly status = 400,
  ) {
    super(message)
  }
}

export function notFound(message: string) {
  return new ServerError(message, 'VX3.NotFoundException', 404)
}

export function forbidden(message: string) {
  return new ServerError(message, 'VX3.PermissionException', 403)
}

export function loginRequired() {
  return new ServerError('Please sign in again.', 'VX3.LoginRequiredException', 401)
}

/** Typed, case-insensitive access to the properties of a JSON object. */
export class Fields {
  private readonly values: Map<string, unknown>

  constructor(source: unknown) {
    const record = source && typeof source === 'object' ? source : {}
    this.values = new Map(
      Object.entries(record).map(([name, value]) => [name.toLowerCase(), value]),
    )
  }

  has(name: string) {
    return this.raw(name) != null
  }

  raw(name: string) {
    return this.values.get(name.toLowerCase())
  }

  text(name: string) {
    const value = this.raw(name)
    return value == null || typeof value === 'object' ? '' : String(value)
  }

  number(name: string) {
    return Number(this.text(name)) || 0
  }

  flag(name: string) {
    const value = this.raw(name)
    return value === true || value === 'true' || value === 1 || value === '1'
  }

  list(name: string): unknown[] {
    const value = this.raw(name)
    return Array.isArray(value) ? value : []
  }

  numbers(name: string) {
    return this.list(name).map(Number).filter(Number.isFinite)
  }

  records(name: string) {
    return this.list(name).map((entry) => new Fields(entry))
  }

  /** The elements, when the body itself is an array. */
  items() {
    return [...this.values.values()].map((entry) => new Fields(entry))
  }

  record(name: string) {
    return new Fields(this.raw(name))
  }

  /** Parses a property that holds JSON text. */
  json(name: string) {
    return new Fields(parseJson(this.text(name)))
  }

  /**
   * A wall-clock time or an instant in milliseconds, from "/Date(…)/" or ISO text. 0 for no date,
   * which clients also send as a date before 1970.
   */
  time(name: string) {
    const text = this.text(name)
    return Math.max(0, text.startsWith('/Date(') ? fromWire(text) : fromIso(text))
  }

  toJSON() {
    return Object.fromEntries(this.values)
  }
}

export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}
