import type { FieldDefinition } from './records/reservations/reservation'

/**
 * What `core` needs of the folders above it. Boot hands the services in with `provideHost`, so that
 * `core` imports none of them. Each entry is the service's own hook, called when it is needed.
 */
export interface Host {
  authkit: () => SessionKeeper
  user: () => { primaryUserId?: number; targetUserId?: number }
  settings: () => SettingsLookup
  featureFlags: () => { useCDN?: Record<string, true | string> }
  app: () => AppControl
}

/** The part of the session that requests and records need. */
export interface SessionKeeper {
  token: string
  userid?: number
  groupids: number[]
  dbtoken?: string
  language?: string
  /** The server's code of the user's zone. */
  timezone?: string
  device_tz_iana: string
  /** False inside the phone app. */
  isWeb: boolean
  isTestMode: boolean
  /** Adopts a new login token that the server returned after a change of settings. */
  validateToken: (token: string, timezone?: string) => unknown
  /** Called when the server no longer accepts the session. */
  loginRequired: (change?: OpenChange) => void
  /** Aborted when the person is signed out, and until there is a new login. */
  loginSignal?: AbortSignal
}

/** The outcome of a write request that was in flight when the server asked for a new login. */
export type OpenChange = 'refused' | 'unanswered'

export interface SettingsLookup {
  /** Custom field definitions by id. */
  fields: FieldDefinition[]
  /** IANA zone names by the server's zone codes. */
  tz_map: Record<string, string>
}

/** Application-wide controls that pages can call. */
export interface AppControl {
  /** Resolves once the data for pages other than the agenda is loaded; at once if signed out. */
  ready: () => Promise<void>
  /** The first page after sign-in has opened. */
  readonly hasOpened: boolean
  /** Opens the person's launch page, or the agenda. */
  resetPath: () => void
  /** Opens a link as if the application had been started with it. */
  openLink: (url: string) => void
  /** Runs every start-up load again, after a change of language or zone. */
  reInitializeApp: () => void
  logout: () => Promise<void>
  /** A custom-scheme link that was opened and hasn't been handled yet. */
  readonly actionUrl: string | null
  /** Returns `actionUrl` and clears it. */
  takeActionUrl: () => string | null
}

const signedOut: SessionKeeper = {
  token: '',
  groupids: [],
  // Lazy: the first time zone lookup takes 60 ms on a phone, which would delay the first page.
  get device_tz_iana() {
    return Intl.DateTimeFormat().resolvedOptions().timeZone
  },
  isWeb: true,
  isTestMode: false,
  validateToken: () => {},
  loginRequired: () => {},
}

const nobody: Host = {
  authkit: () => signedOut,
  user: () => ({}),
  settings: () => ({ fields: [], tz_map: {} }),
  featureFlags: () => ({}),
  app: () => ({
    ready: async () => {},
    hasOpened: true,
    resetPath: () => {},
    openLink: () => {},
    reInitializeApp: () => {},
    logout: async () => {},
    actionUrl: null,
    takeActionUrl: () => null,
  }),
}

let current: Host = nobody

export function provideHost(services: Partial<Host>) {
  current = { ...current, ...services }
}

export function host(): Host {
  return current
}
