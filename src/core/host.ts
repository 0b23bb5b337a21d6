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

/** The signed-in session, as far as requests and records need it. */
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
  /** Takes over a new login token that the server answered to a change of settings. */
  validateToken: (token: string, timezone?: string) => unknown
  /** The server no longer knows the session. */
  loginRequired: (change?: OpenChange) => void
  /** Aborted when the person is signed out, and until there is a new login. */
  loginSignal?: AbortSignal
}

/** What has become of a change that was under way when the server asked for a new login. */
export type OpenChange = 'refused' | 'unanswered'

export interface SettingsLookup {
  /** Custom field definitions by id. */
  fields: FieldDefinition[]
  /** IANA zone names by the server's zone codes. */
  tz_map: Record<string, string>
}

/** How a page moves the whole application. */
export interface AppControl {
  /** Resolves once everything is here that others than the agenda need; at once while nobody is signed in. */
  ready: () => Promise<void>
  /** The first page after the sign-in is there. */
  readonly hasOpened: boolean
  /** Opens the person's launch page, or the agenda. */
  resetPath: () => void
  /** Opens a link as if the application had been started with it. */
  openLink: (url: string) => void
  /** Runs every start-up load again, after a change of language or zone. */
  reInitializeApp: () => void
  logout: () => Promise<void>
  /** A link of the custom scheme that was opened and that nobody has taken yet. */
  readonly actionUrl: string | null
  /** Answers it once, and then null. */
  takeActionUrl: () => string | null
}

const signedOut: SessionKeeper = {
  token: '',
  groupids: [],
  // Read when needed: the first look at a zone costs a phone 60 ms, before the first page.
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
