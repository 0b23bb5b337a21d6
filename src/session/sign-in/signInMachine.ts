/*
 * Decides which way of signing in applies, while network calls, navigation and storage stay behind
 * actors and actions that a caller provides. Two parallel boot checks fill the context; transient
 * states then read it and pick a stored login, a sign-on code, a room panel, Teams, single sign-on
 * or the password form. A way that obtains a token hands it to `setLoginToken` and goes on to
 * `validatingToken`, where the server's answer decides about `authenticated`. Several context
 * fields are used once and then cleared, which keeps a failed attempt from repeating itself in a
 * loop.
 */
import { and, assertEvent, assign, not, setup, type PromiseActorLogic } from 'xstate'
import type {
  LoginData,
  LogoutAnswer,
  PanelRegistration,
  PreloginData,
} from '@/core/records/loginData'
import { isLoginRequired, type ServerError } from '@/core/server/transport'
import { jwtEmail } from './jwtEmail'
import type { SignOnReturn } from './signOnReturn'

/** What the password form sends. */
export interface SubmittedCredentials {
  entryDomain: string
  email: string
  password: string
  timezone: string
  locale: string
}

/** The sign-in data parsed from the launch URL. */
export interface LaunchRequest {
  /**
   * A sign-on return that this client was waiting for. It is exchanged for a token without asking,
   * ahead of a stored login.
   */
  verificationcode?: SignOnReturn
  /** The URL is a single sign-on return meant for the phone app. */
  verificationcodeforapp?: boolean
  /** A sign-on return that this tab didn't request: it may sign in to a stranger's account. */
  offeredcode?: SignOnReturn
  /**
   * Goes into the context as `launchdomain`, not under its own name, and `willInitialize2` moves
   * it to `entrydomain` from there.
   */
  entrydomain?: string
  /** The user came back from the sign-on page without signing in. */
  hasgivenup?: boolean
  /** An unknown server: it only prefills the form, and isn't contacted until the user submits. */
  suggesteddomain?: string
}

/** A login token alone or with the rest of the login data; an empty answer signs nobody in. */
export type LoginAnswer = LoginData | string | undefined

/**
 * The memory shared by all states. The inherited `entrydomain` has a wider meaning here: it is the
 * domain being tried now, whether it came from a link, a form or the e-mail address in a Teams
 * token.
 */
export interface SignInContext extends LaunchRequest {
  /** The entry domain of a launch link: used once, or a wrong one would be tried for ever. */
  launchdomain?: string
  /** The entry domain is that of a link, and nobody has confirmed it. */
  isdomainfromlink?: boolean
  /** An entry domain to try without asking; null once it has been tried. */
  ssotry?: string | null
  /** The entry domain lookup's response, if it names a single sign-on tenant. */
  loginPreLoaded: PreloginData | null
  /** The person wants to choose between password and single sign-on. */
  ssoOptionChoice?: boolean
  /**
   * Set by TEAMS_AUTH and reset by no transition, so lookups and cancelled failures keep to the
   * Teams route for as long as the machine runs.
   */
  isteams?: boolean
  /**
   * Held from the moment Teams issues it until the exchange ends. While there is no entry domain,
   * its presence also tells that the token's e-mail address has already been looked up.
   */
  teamsjwt?: string
  /**
   * Marks the client as a room panel once SET_DEVICE_ID has arrived. It also accompanies the login
   * calls and the storing of their tokens.
   */
  deviceid?: string
  /** The token that is being validated comes from a sign-in, not from an earlier visit. */
  isnewlogin?: boolean
  /** The server rejected a fresh login before the first page had opened. */
  isloginrefused?: boolean
  /**
   * The polling minute has run out. START_POLL resets it by leaving `timeout`, and it must be
   * false by then, or `idle` would lead straight back to `timeout`.
   */
  pollTimeout?: boolean
  /**
   * The complete registration that the confirmation polls send. It is dropped on leaving
   * `confirmation`, so another attempt starts from a newly fetched one.
   */
  registrationData?: PanelRegistration
  /** Why the last lookup, sign-in or sign-out failed. */
  failure?: unknown
  /** Why the last entry domain failed; shown on the entry domain form. */
  lookupFailure?: unknown
  /**
   * Comes from the answer to the sign-out and is set for the full `ssoTermination` page; the
   * simple variant goes without it.
   */
  logouturl?: string
}

/**
 * The innermost state with a matching transition handles an event, so the same event can act
 * differently by state. SET_DB_TOKEN, for example, goes to Teams at the root if `isteams` is set,
 * but inside `pre-login` it leads to the domain lookup.
 */
export type SignInEvent =
  | { type: 'SET_DB_TOKEN'; entrydomain: string }
  | { type: 'SET_DEVICE_ID'; deviceid: string }
  | { type: 'TEAMS_AUTH'; entrydomain?: string | null }
  | ({ type: 'SUBMIT' } & SubmittedCredentials)
  | { type: 'RE_INITIALIZE_APP'; data: { timezone?: string } }
  | {
      /**
       * PRELOGIN and PRE_LOGIN are two different events. PRELOGIN works throughout `login` and
       * clears the entry domain, so another can be entered. PRE_LOGIN works in `login.loaded` and
       * keeps the domain, which is then looked up again.
       */
      type:
        | 'VX3_LOGIN_REQUIRED'
        | 'SET_CHOOSE_SSO'
        | 'PRELOGIN'
        | 'PRE_LOGIN'
        | 'USE_SSO'
        | 'SSO_CLOSE'
        | 'RETRY_SSO_AUTH'
        | 'CONFIRM'
        | 'CANCEL'
        | 'CANCEL_TRANSITION'
        | 'ABORT'
        | 'RETRY'
        | 'LOGOUT'
        | 'LOGIN'
        | 'START_POLL'
        | 'CHECK_TOKEN'
    }

/**
 * Turns an actor's done event into parameters for guards and actions. One shape serves both:
 * `isTokenValid` and `hasSsoTenantAndOption` read `answer`, and `setLoginToken` also takes
 * `deviceid`.
 */
const answerOf = <Answer>({
  context,
  event,
}: {
  context: SignInContext
  event: { output: Answer }
}) => ({ answer: event.output, deviceid: context.deviceid })

/** Asserts a context value that is always set in the state that invokes the actor. */
function held<Value>(value: Value | undefined): Value {
  // Checks for undefined alone, so null or an empty string passes.
  if (value === undefined) throw new Error('There is nothing to go on with')
  return value
}

/** The zone that comes with the event: from changed settings, or from the answer to a sign-in. */
function timezoneOf(event: object) {
  // RE_INITIALIZE_APP carries `data` and a finished actor's event carries `output`; the cast lets
  // both be probed. An answer that is a bare token string has no zone, and neither has RETRY, so
  // both give undefined.
  const { data, output } = event as { data?: { timezone?: string }; output?: LoginAnswer }
  return data?.timezone ?? (typeof output === 'object' ? output.timezone : undefined)
}

/**
 * An actor's failure arrives as an event with an `error` field. For another event the result is
 * undefined, so `keepFailure` then clears an older failure. This happens when `validateLogin`
 * succeeds with an empty answer for a new login.
 */
function errorOf(event: object) {
  return 'error' in event ? event.error : undefined
}

/** True for any failure other than a refusal by the server. Such failures are worth retrying. */
function isOffline(error: unknown) {
  // An error without a `type`, such as the TypeError of a failed fetch, makes the optional chain
  // undefined and so counts as offline. A type that contains "VX3." gives false.
  return !(error as ServerError | undefined)?.type?.includes('VX3.')
}

/**
 * An empty string counts as missing, like undefined. A registration that lacks one of the five
 * values is treated as not found, and the polling goes on.
 */
function isComplete(found: PanelRegistration | undefined) {
  return !!(found?.authcode && found.hmac && found.hmac2 && found.hmac3 && found.dbtoken)
}

/**
 * The pause starts after an answer or failure, so polls never overlap. With immediate answers they
 * fall at 0, 3, … and 57 seconds, 20 in a minute; slower answers mean fewer.
 */
const POLL_PAUSE = 3000
/**
 * Applies to registration and confirmation separately. The timer belongs to the phase, not to its
 * `poll` and `sleep` states, so switching between those doesn't restart it. When it fires, the
 * phase is left and the answer to a running poll is ignored.
 */
const POLL_LIMIT = 60_000
/** How long to wait before the sign-in page is opened again. */
const OPENING_PAUSE = 500

/** The session's life cycle: from page load to a validated login, and on to sign-out. */
export const signInMachine = setup({
  types: { context: {} as SignInContext, events: {} as SignInEvent },
  // Types only: `authkitStore` provides the actors, which need the server, router and storage.
  actors: {} as {
    /**
     * If this rejects, the launch fields stay as they were and the start-up goes on.
     */
    checkForVerificationCode: PromiseActorLogic<LaunchRequest>
    /**
     * Resolves to the domain to try unasked, which becomes `ssotry`, or to null to try none.
     */
    checkForSSO: PromiseActorLogic<string | null>
    /**
     * Must resolve once the sign-in page is open, because the choice of the next step waits for
     * it. A rejection is retried after 500 ms, until it succeeds or CANCEL_TRANSITION ends the
     * attempts.
     */
    transitionToTokenPage: PromiseActorLogic<void>
    transitionToLogin: PromiseActorLogic<void>
    /**
     * Neither outcome changes the state: `code_for_app` stays until LOGIN or an event handled at
     * the root.
     */
    transitionToCodePage: PromiseActorLogic<void>
    /**
     * The input is the entry domain to look up, or an empty string if none is known.
     */
    loginPreLoaded: PromiseActorLogic<PreloginData, string>
    validateLoginInfo: PromiseActorLogic<
      LoginAnswer,
      { credentials: SubmittedCredentials; deviceid?: string }
    >
    /**
     * May refuse a token in two ways, by an empty answer or by rejecting with a server error.
     * `validatingToken` treats both alike; a rejection of another kind leads to
     * `communicationError`.
     */
    validateLogin: PromiseActorLogic<LoginAnswer, { timezone?: string; deviceid?: string }>
    getSSOUrl: PromiseActorLogic<string, PreloginData | null>
    /**
     * Stays pending while the user is on the sign-on page. The machine sets no time limit, so it
     * waits for a result or for an event such as SSO_CLOSE.
     */
    getSSOCode: PromiseActorLogic<SignOnReturn>
    exchangeCodeForToken: PromiseActorLogic<LoginAnswer, SignOnReturn>
    getTeamsAuthToken: PromiseActorLogic<string, string | undefined>
    exchangeJwtForToken: PromiseActorLogic<LoginAnswer, string>
    checkpanelregistration: PromiseActorLogic<PanelRegistration | undefined, string>
    checkpanelconfirmation: PromiseActorLogic<
      LoginAnswer,
      { deviceid: string; registration: PanelRegistration }
    >
    handleLogout: PromiseActorLogic<LogoutAnswer | undefined>
  },
  actions: {
    // These do nothing by themselves; a caller replaces them through `provide`. The unused
    // parameters are declared so that the compiler checks what the states below pass.
    checkForTestMode: () => {},
    restoreStoredLoginInfo: (_args, _params: { deviceid?: string }) => {},
    // Gets the answer to a sign-in that is yet to be validated, on the way into `validatingToken`.
    // It has to run before `validateLogin` starts, which transition actions do.
    setLoginToken: (_args, _params: { answer: LoginAnswer; deviceid?: string }) => {},
    // Gets the answer of the validation itself, on the way from `validatingToken` to
    // `authenticated`.
    setAuthData: (_args, _params: { answer: LoginAnswer }) => {},
    // Runs after a successful sign-out. When the machine goes to `logoutFail` the data stays, as
    // CANCEL returns to `authenticated` from there.
    clearAuthData: () => {},
    cleardbtoken: () => {},
    // Runs before `gettingSSOCode` is entered, so the URL has been handed over by the time
    // `getSSOCode` starts.
    handleSSOUrl: (_args, _params: { url: string }) => {},
    // An exit action, so it runs however `gettingSSOCode` ends: with a code, a failure, SSO_CLOSE
    // or an event handled at the root.
    cleanupGetSSOCode: () => {},
    setDbToken: assign({
      // An event with no domain, or with null or an empty string, keeps the current one.
      // TEAMS_AUTH relies on this, since its domain is optional.
      entrydomain: ({ context, event }) =>
        ('entrydomain' in event && event.entrydomain) || context.entrydomain,
      isdomainfromlink: false,
    }),
    clearEntryDomain: assign({ entrydomain: undefined }),
    keepFailure: assign({ failure: ({ event }) => errorOf(event) }),
    keepLookupFailure: assign({ lookupFailure: ({ event }) => errorOf(event) }),
    clearssotry: assign({ ssotry: null }),
    setIsTeams: assign({ isteams: true }),
    setSsoOptionChoice: assign({ ssoOptionChoice: true }),
  },
  guards: {
    // The fixed guards describe a plain web client for callers that provide none, as the test
    // does. Nothing is stored, so the start-up ends at the sign-in pages; a returned sign-on code
    // counts as wanted, and the first page counts as opened.
    isNotWeb: () => false,
    hasLoginInfo: () => false,
    hasStoredLoginInfo: () => false,
    isSignOnWanted: () => true,
    hasFirstPage: () => true,
    // Looks at the event too, because guards run before the transition's actions. For a TEAMS_AUTH
    // that brings a domain, the context doesn't hold it until `setDbToken` has run.
    hasEntryDomain: ({ context, event }) =>
      !!(('entrydomain' in event && event.entrydomain) || context.entrydomain),
    // False both for undefined, when the boot check hasn't supplied a domain, and for null, when
    // the domain has been used up.
    hasssotry: ({ context }) => !!context.ssotry,
    hasVerificationCode: ({ context }) => !!context.verificationcode,
    hasVerificationCodeForApp: ({ context }) => !!context.verificationcodeforapp,
    // An empty device id counts as none, so the `device` states can rely on a usable one.
    hasDeviceId: ({ context }) => !!context.deviceid,
    hasTeamsJwt: ({ context }) => !!context.teamsjwt,
    isTeams: ({ context }) => !!context.isteams,
    // Decides how a refusal is handled. After a new sign-in the user is shown the failure; a
    // stored login that is no longer accepted leads to the sign-in page without one.
    isNewLogin: ({ context }) => !!context.isnewlogin,
    // Comes first in the choice after `transitionToTokenPage`. Checked later, a domain or code
    // still in the context would start another sign-in, which could be refused in the same way.
    isLoginRefused: ({ context }) => !!context.isloginrefused,
    // Keeps USE_SSO from entering `sso` without the tenant's data, which `getSSOUrl` needs.
    hasSsoMeta: ({ context }) => !!context.loginPreLoaded,
    // Tested by `idle` before a new attempt and by the registration's `sleep` before the next
    // poll.
    shouldPoll: ({ context }) => !context.pollTimeout,
    // True if the form should offer both ways. With `ssoOptionChoice` set, an answer with a
    // `Tenant` leads to the form; if `alwaysusesso` is set as well, this is false and the next
    // branch goes to single sign-on. `login.loading` passes no answer, so there the stored lookup
    // decides alone.
    hasSsoTenantAndOption: ({ context }, { answer }: { answer?: PreloginData }) =>
      !!context.ssoOptionChoice &&
      !!(answer?.Tenant || context.loginPreLoaded?.Tenant) &&
      !answer?.alwaysusesso &&
      !context.loginPreLoaded?.alwaysusesso,
    // Tests just that there is an answer: undefined and an empty string fail, while a token or an
    // object passes. Whether the token is accepted is for `validateLogin` to find out.
    isTokenValid: (_, { answer }: { answer: unknown }) => !!answer,
  },
}).createMachine({
  id: 'auth_handler',
  context: { loginPreLoaded: null },
  initial: 'bootChecks',
  on: {
    SET_DB_TOKEN: [
      { guard: 'isTeams', target: '#teams_auth', actions: 'setDbToken' },
      { target: '#loginPreLoaded', actions: 'setDbToken' },
    ],
    SET_CHOOSE_SSO: { target: '.bootChecks', actions: 'setSsoOptionChoice' },
    SET_DEVICE_ID: {
      target: '.willInitialize2',
      actions: assign({ deviceid: ({ event }) => event.deviceid }),
    },
    TEAMS_AUTH: [
      { guard: 'hasEntryDomain', target: '#teams_auth', actions: ['setIsTeams', 'setDbToken'] },
      { target: '.bootChecks', actions: 'setIsTeams' },
    ],
  },
  states: {
    bootChecks: {
      id: 'bootChecks',
      type: 'parallel',
      on: {
        // Don't restart the running checks: these events don't affect them.
        SET_CHOOSE_SSO: { actions: 'setSsoOptionChoice' },
        TEAMS_AUTH: [
          { guard: 'hasEntryDomain', target: '#teams_auth', actions: ['setIsTeams', 'setDbToken'] },
          { actions: 'setIsTeams' },
        ],
      },
      states: {
        verificationCode: {
          initial: 'load',
          states: {
            load: {
              invoke: {
                src: 'checkForVerificationCode',
                onDone: {
                  target: 'done',
                  actions: assign(({ event: { output } }) => ({
                    verificationcode: output.verificationcode,
                    verificationcodeforapp: output.verificationcodeforapp,
                    offeredcode: output.offeredcode,
                    launchdomain: output.entrydomain,
                    suggesteddomain: output.suggesteddomain,
                    hasgivenup: output.hasgivenup,
                  })),
                },
                onError: 'done',
              },
            },
            done: { type: 'final' },
          },
        },
        sso: {
          initial: 'load',
          states: {
            load: {
              invoke: {
                src: 'checkForSSO',
                onDone: {
                  target: 'done',
                  actions: assign({
                    // Null means that the domain has been used or given up, and a repeated boot
                    // check must not bring it back. Undefined, as on the first start or after
                    // `ssoTermination`, takes the new result.
                    ssotry: ({ context, event }) => (context.ssotry === null ? null : event.output),
                  }),
                },
                onError: 'done',
              },
            },
            done: { type: 'final' },
          },
        },
      },
      onDone: 'willInitialize2',
    },
    willInitialize2: {
      id: 'willInitialize2',
      entry: [
        assign(({ context: { launchdomain, hasgivenup, ssotry } }) => ({
          entrydomain: launchdomain,
          isdomainfromlink: !!launchdomain,
          launchdomain: undefined,
          // Otherwise going back from the sign-on page would redirect to it again each time.
          ssotry: hasgivenup ? null : ssotry,
        })),
        'checkForTestMode',
      ],
      always: [
        { guard: 'hasVerificationCode', target: 'transitionToTokenPage' },
        { guard: ({ context }) => !!context.offeredcode, target: '#code_offered' },
        { guard: 'hasVerificationCodeForApp', target: '#code_for_app' },
        { guard: 'hasLoginInfo', target: 'validatingToken' },
        {
          guard: 'hasStoredLoginInfo',
          target: 'validatingToken',
          actions: { type: 'restoreStoredLoginInfo', params: ({ context }) => context },
        },
        { target: 'transitionToTokenPage' },
      ],
    },
    transitionToTokenPage: {
      id: 'transitionToTokenPage',
      invoke: {
        src: 'transitionToTokenPage',
        onDone: [
          { guard: 'isLoginRefused', target: '#code_fail' },
          { guard: 'hasVerificationCode', target: '#exchangeCodeForToken' },
          { guard: 'hasEntryDomain', target: '#loginPreLoaded' },
          { guard: 'hasDeviceId', target: '#pre-login' },
          { guard: 'isTeams', target: '#pre-login' },
          { guard: 'hasssotry', target: '#loginPreLoaded' },
          { target: 'unauthenticated' },
        ],
        onError: 'unauthenticatedTransitionFail',
      },
    },
    unauthenticatedTransitionFail: {
      // A navigation to a signed-in page, which is no longer allowed, got in the way. Retry.
      after: { [OPENING_PAUSE]: 'transitionToTokenPage' },
      on: { CANCEL_TRANSITION: 'unauthenticated' },
    },
    unauthenticated: {
      initial: 'pre-login',
      states: {
        'pre-login': {
          id: 'pre-login',
          initial: 'check_state',
          on: { SET_DB_TOKEN: { target: 'loginPreLoaded', actions: 'setDbToken' } },
          states: {
            check_state: {
              always: [
                { guard: 'hasDeviceId', target: 'device' },
                { guard: 'isTeams', target: 'teams_auth' },
                { target: 'standard' },
              ],
            },
            standard: { id: 'standard' },
            device: {
              initial: 'registration',
              on: { CHECK_TOKEN: '#validatingToken' },
              states: {
                idle: {
                  always: [{ guard: 'shouldPoll', target: 'registration' }, { target: 'timeout' }],
                },
                registration: {
                  initial: 'poll',
                  after: {
                    [POLL_LIMIT]: { target: 'timeout', actions: assign({ pollTimeout: true }) },
                  },
                  states: {
                    poll: {
                      invoke: {
                        src: 'checkpanelregistration',
                        // `check_state` enters `device` with an id present, so this doesn't throw.
                        // A failed poll is handled like one that finds nothing: both sleep and ask
                        // again.
                        input: ({ context }) => held(context.deviceid),
                        onDone: [
                          {
                            // Tests the event's output, because the context gets the registration
                            // after the guard has passed. The assignment still runs before the
                            // first confirmation poll, which reads it.
                            guard: ({ event }) => isComplete(event.output),
                            target: '#confirmation',
                            actions: assign({ registrationData: ({ event }) => event.output }),
                          },
                          { target: 'sleep' },
                        ],
                        onError: 'sleep',
                      },
                    },
                    sleep: { after: { [POLL_PAUSE]: { guard: 'shouldPoll', target: 'poll' } } },
                  },
                },
                confirmation: {
                  id: 'confirmation',
                  initial: 'poll',
                  after: {
                    [POLL_LIMIT]: { target: 'timeout', actions: assign({ pollTimeout: true }) },
                  },
                  exit: assign({ registrationData: undefined }),
                  states: {
                    poll: {
                      invoke: {
                        src: 'checkpanelconfirmation',
                        // The same registration is sent by all polls of this phase. It is set by
                        // the transition that enters the phase and cleared on exit, so `held`
                        // finds it on each round.
                        input: ({ context }) => ({
                          deviceid: held(context.deviceid),
                          registration: held(context.registrationData),
                        }),
                        onDone: [
                          {
                            guard: { type: 'isTokenValid', params: answerOf },
                            target: '#validatingToken',
                            actions: { type: 'setLoginToken', params: answerOf },
                          },
                          { target: 'sleep' },
                        ],
                        onError: 'sleep',
                      },
                    },
                    sleep: { after: { [POLL_PAUSE]: 'poll' } },
                  },
                },
                timeout: {
                  exit: assign({ pollTimeout: false }),
                  on: { START_POLL: 'idle' },
                },
              },
            },
            teams_auth: {
              id: 'teams_auth',
              initial: 'get_token',
              states: {
                get_token: {
                  invoke: {
                    src: 'getTeamsAuthToken',
                    // Undefined on the first pass. If no domain and no stored login are known,
                    // that pass stores the token and looks up its e-mail address, and the lookup
                    // leads back here. If there is still no domain then, `hasTeamsJwt` is true and
                    // the entry domain form opens instead of another round.
                    input: ({ context }) => context.teamsjwt,
                    onDone: [
                      {
                        guard: 'hasEntryDomain',
                        target: 'exchange_jwt',
                        actions: assign({ teamsjwt: ({ event }) => event.output }),
                      },
                      {
                        guard: 'hasStoredLoginInfo',
                        target: 'exchange_jwt',
                        actions: [
                          assign({ teamsjwt: ({ event }) => event.output }),
                          { type: 'restoreStoredLoginInfo', params: ({ context }) => context },
                        ],
                      },
                      { guard: 'hasTeamsJwt', target: '#standard' },
                      {
                        target: '#loginPreLoaded',
                        actions: assign(({ event }) => ({
                          teamsjwt: event.output,
                          entrydomain: jwtEmail(event.output),
                        })),
                      },
                    ],
                    onError: { target: '#code_fail', actions: 'keepFailure' },
                  },
                },
                exchange_jwt: {
                  // Teams' token is short-lived: the next sign-in asks for a new one.
                  exit: assign({ teamsjwt: undefined }),
                  invoke: {
                    src: 'exchangeJwtForToken',
                    // Both transitions into this state store the token before the input is
                    // computed, so `held` finds it here.
                    input: ({ context }) => held(context.teamsjwt),
                    onDone: {
                      target: '#validatingToken',
                      actions: { type: 'setLoginToken', params: answerOf },
                    },
                    onError: { target: '#code_fail', actions: 'keepFailure' },
                  },
                },
              },
            },
          },
        },
        login: {
          id: 'login',
          initial: 'loading',
          on: { PRELOGIN: { target: '#transitionToTokenPage', actions: 'clearEntryDomain' } },
          states: {
            loading: {
              invoke: {
                src: 'transitionToLogin',
                onDone: [
                  {
                    guard: { type: 'hasSsoTenantAndOption', params: {} },
                    target: 'loaded.sso',
                  },
                  { target: 'loaded' },
                ],
                // The entry domain form shows the error. Clear the domain, or this would loop.
                onError: {
                  target: '#transitionToTokenPage',
                  actions: ['clearEntryDomain', 'keepLookupFailure'],
                },
              },
            },
            loaded: {
              initial: 'base',
              on: { SUBMIT: 'validate', PRE_LOGIN: '#transitionToTokenPage' },
              states: {
                base: {},
                sso: { on: { USE_SSO: { guard: 'hasSsoMeta', target: '#sso' } } },
              },
            },
            validate: {
              invoke: {
                src: 'validateLoginInfo',
                // The input is computed from the event that caused the entry. SUBMIT is the sole
                // way into `validate`, and after a failure the user has to submit again.
                input: ({ context, event }) => {
                  // Narrows the event's type for the compiler and throws if another transition
                  // into this state is ever added.
                  assertEvent(event, 'SUBMIT')
                  // The credentials go from the event to the actor and aren't assigned to the
                  // context, so the password isn't kept there. The event is passed whole, with its
                  // `type`.
                  return { credentials: event, deviceid: context.deviceid }
                },
                onDone: {
                  target: '#validatingToken',
                  actions: { type: 'setLoginToken', params: answerOf },
                },
                onError: {
                  target: 'validateFail',
                  actions: 'keepFailure',
                },
              },
            },
            validateFail: {
              on: { CANCEL: 'loaded' },
            },
          },
        },
        loginPreLoaded: {
          id: 'loginPreLoaded',
          entry: assign({ lookupFailure: undefined }),
          invoke: {
            src: 'loginPreLoaded',
            // A domain that was entered or came from a link goes before the one to try unasked.
            // The error branches keep this order: a failed entry domain is cleared and the boot
            // checks run again, after which `ssotry` can have its turn if it isn't null. If that
            // fails too, it is cleared and the sign-in page opens.
            input: ({ context }) => context.entrydomain || context.ssotry || '',
            onDone: [
              { guard: 'isTeams', target: '#teams_auth', actions: 'clearssotry' },
              {
                guard: { type: 'hasSsoTenantAndOption', params: answerOf },
                target: 'login',
                actions: [assign({ loginPreLoaded: ({ event }) => event.output }), 'clearssotry'],
              },
              {
                // Reached if the user didn't ask for a choice or the tenant insists on single
                // sign-on. The lookup is stored first, since `getSSOUrl` reads it from the
                // context. Without a tenant, the last branch clears the stored lookup and shows
                // the password form.
                guard: ({ event }) => !!event.output?.Tenant,
                target: 'sso',
                actions: [assign({ loginPreLoaded: ({ event }) => event.output }), 'clearssotry'],
              },
              { target: 'login', actions: [assign({ loginPreLoaded: null }), 'clearssotry'] },
            ],
            onError: [
              {
                guard: 'hasEntryDomain',
                target: '#bootChecks',
                actions: ['cleardbtoken', 'clearEntryDomain', 'keepLookupFailure'],
              },
              { guard: 'hasssotry', target: '#transitionToTokenPage', actions: 'clearssotry' },
              {
                target: 'loginPreLoadedFail',
                actions: 'keepFailure',
              },
            ],
          },
        },
        loginPreLoadedFail: { on: { CANCEL: 'pre-login' } },
        sso: {
          id: 'sso',
          initial: 'systemCheck',
          on: {
            SSO_CLOSE: [
              {
                // Closing the sign-on page leads to the password form unless the tenant insists on
                // single sign-on. With the option set here and a tenant known, `login` opens in
                // `loaded.sso`, where USE_SSO can start the sign-on again.
                guard: ({ context }) => !context.loginPreLoaded?.alwaysusesso,
                target: 'login',
                actions: ['cleardbtoken', 'setSsoOptionChoice'],
              },
              // Clear the entry domain, which would lead straight back here.
              { target: '#transitionToTokenPage', actions: 'clearEntryDomain' },
            ],
          },
          states: {
            systemCheck: {
              always: [{ guard: 'isTeams', target: '#pre-login' }, { target: 'gettingSSOUrl' }],
            },
            gettingSSOUrl: {
              invoke: {
                src: 'getSSOUrl',
                // Not null in practice: `sso` is entered at its start after a lookup that found a
                // tenant, or by USE_SSO, whose guard checks for the stored lookup.
                input: ({ context }) => context.loginPreLoaded,
                onDone: {
                  target: 'gettingSSOCode',
                  actions: {
                    type: 'handleSSOUrl',
                    // The URL is taken from the event and isn't kept in the context, so
                    // RETRY_SSO_AUTH asks for a new one.
                    params: ({ event }) => ({ url: event.output }),
                  },
                },
                onError: 'authenticatingSSOFail',
              },
            },
            gettingSSOCode: {
              exit: 'cleanupGetSSOCode',
              invoke: {
                src: 'getSSOCode',
                onDone: [
                  {
                    guard: 'isSignOnWanted',
                    target: 'exchangeCodeForToken',
                    actions: assign({ verificationcode: ({ event }) => event.output }),
                  },
                  {
                    target: '#code_offered',
                    actions: assign({ offeredcode: ({ event }) => event.output }),
                  },
                ],
                onError: 'authenticatingSSOFail',
              },
            },
            authenticatingSSOFail: { on: { RETRY_SSO_AUTH: 'gettingSSOUrl' } },
            exchangeCodeForToken: {
              id: 'exchangeCodeForToken',
              // A code can be used only once.
              exit: assign({ verificationcode: undefined }),
              invoke: {
                src: 'exchangeCodeForToken',
                // The code comes from the launch URL, from a confirmed offer or from `getSSOCode`.
                // In each case it is in the context before this state is entered, and it is
                // cleared on exit, whether the exchange succeeds or fails.
                input: ({ context }) => held(context.verificationcode),
                onDone: {
                  target: '#validatingToken',
                  actions: { type: 'setLoginToken', params: answerOf },
                },
                onError: {
                  target: '#code_fail',
                  actions: 'keepFailure',
                },
              },
            },
          },
        },
        code_offered: {
          id: 'code_offered',
          on: {
            CONFIRM: {
              target: '#transitionToTokenPage',
              actions: assign({
                // Moving the code makes `hasVerificationCode` true, so the page transition leads
                // on to the exchange. Both properties are computed from the context as it was, so
                // clearing `offeredcode` doesn't affect the copy. Left in place, it would be
                // offered again at the next initialisation.
                verificationcode: ({ context }) => context.offeredcode,
                offeredcode: undefined,
              }),
            },
            CANCEL: { target: '#willInitialize2', actions: assign({ offeredcode: undefined }) },
          },
        },
        code_fail: {
          id: 'code_fail',
          exit: assign({ isloginrefused: false }),
          // An existing session stays. Without one, don't redirect to the sign-on page again.
          on: {
            CANCEL: [
              // In these two cases, initialising again would repeat the failed sign-in at once.
              { guard: 'isTeams', target: '#standard' },
              { guard: 'isLoginRefused', target: '#standard' },
              { target: '#willInitialize2', actions: 'clearssotry' },
            ],
          },
        },
        code_for_app: {
          id: 'code_for_app',
          invoke: { src: 'transitionToCodePage', onDone: {}, onError: {} },
          on: { LOGIN: '#transitionToTokenPage' },
        },
      },
    },
    validatingToken: {
      id: 'validatingToken',
      entry: assign({ isnewlogin: ({ event }) => 'output' in event && !!event.output }),
      on: {
        ABORT: 'unauthenticated',
        // Restart, or the response for the old token would overwrite the newer token.
        RE_INITIALIZE_APP: { target: 'validatingToken', reenter: true },
      },
      invoke: {
        src: 'validateLogin',
        // Computed again on each entry. After changed settings, RE_INITIALIZE_APP brings the new
        // zone in its data; after a sign-in, the zone comes from the login data, if the answer has
        // it. For RETRY it is undefined.
        input: ({ context, event }) => ({
          deviceid: context.deviceid,
          timezone: timezoneOf(event),
        }),
        onDone: [
          {
            guard: { type: 'isTokenValid', params: answerOf },
            target: 'authenticated',
            actions: [
              { type: 'setAuthData', params: ({ event }) => ({ answer: event.output }) },
              'clearssotry',
            ],
          },
          // Show the failure, or single sign-on would succeed and be refused in an endless loop.
          { guard: 'isNewLogin', target: '#code_fail', actions: 'keepFailure' },
          { target: 'transitionToTokenPage' },
        ],
        onError: [
          { guard: ({ event }) => isOffline(event.error), target: 'communicationError' },
          { guard: 'isNewLogin', target: '#code_fail', actions: 'keepFailure' },
          { target: 'transitionToTokenPage' },
        ],
      },
    },
    communicationError: { on: { RETRY: 'validatingToken' } },
    authenticated: {
      entry: assign({ suggesteddomain: undefined }),
      on: {
        LOGOUT: 'unauthenticating',
        RE_INITIALIZE_APP: 'validatingToken',
        // Handled only in this state: late failures of an old session's requests must not interrupt
        // a validation or a sign-out, or close a form that is being filled in.
        VX3_LOGIN_REQUIRED: [
          // Show an error: signing in again would fail too if a proxy drops the token header.
          {
            guard: and(['isNewLogin', not('hasFirstPage')]),
            target: 'transitionToTokenPage',
            actions: assign({ isloginrefused: true, failure: { keyMap: 'login.refused' } }),
          },
          { target: 'transitionToTokenPage' },
        ],
      },
    },
    unauthenticating: {
      invoke: {
        src: 'handleLogout',
        onDone: [
          { guard: 'isNotWeb', target: 'bootChecks', actions: 'clearAuthData' },
          {
            // The order of the branches matters. A client that isn't on the web has left already,
            // by the first one. Of the rest, an answer with `ssoterminated` and a URL gets the
            // full page, one with `ssoterminated` alone gets the simple page, and another answer,
            // or none, starts again at the boot checks.
            guard: ({ event }) => !!event.output?.ssoterminated && !!event.output.logouturl,
            target: 'ssoTermination',
            actions: [
              assign({ logouturl: ({ event }) => event.output?.logouturl }),
              'clearAuthData',
            ],
          },
          {
            // Reached when the URL is missing or empty. `logouturl` is reset so that one from an
            // earlier sign-out doesn't remain in the context.
            guard: ({ event }) => !!event.output?.ssoterminated,
            target: 'ssoTermination.simple',
            actions: [assign({ logouturl: undefined }), 'clearAuthData'],
          },
          { target: 'bootChecks', actions: 'clearAuthData' },
        ],
        onError: [
          // There is no session left to end.
          { guard: ({ event }) => isLoginRequired(event.error), target: 'transitionToTokenPage' },
          { target: 'logoutFail', actions: 'keepFailure' },
        ],
      },
    },
    // Shown on every failure: a user leaving a shared computer must know they are still signed in.
    logoutFail: { on: { CANCEL: 'authenticated', LOGOUT: 'unauthenticating' } },
    ssoTermination: {
      initial: 'full',
      exit: ['clearEntryDomain', 'cleardbtoken'],
      // Reset `ssotry`, so that the entry domain is detected again.
      on: { LOGIN: { target: 'bootChecks', actions: assign({ ssotry: undefined }) } },
      states: { full: {}, simple: {} },
    },
  },
})
