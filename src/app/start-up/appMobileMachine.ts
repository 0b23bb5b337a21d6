import { assign, setup, type PromiseActorLogic } from 'xstate'

type StartUpEvent =
  | { type: 'RETRY' | 'CANCEL_LOADING' | 'RESET_PATH' | 'RE_INITIALIZE_APP' }
  | { type: 'URL_REOPEN'; url: string }

/** What is read side by side once somebody has signed in. */
export type Load =
  | 'loadUsersInfo'
  | 'loadLocale'
  | 'loadFeatureFlags'
  | 'loadLookAndFeel'
  | 'initSettings'
  | 'loadLanguages'

/** Each may fail alone and be tried again alone. */
function region<Source extends Load>(src: Source) {
  return {
    initial: 'load',
    states: {
      load: {
        invoke: {
          src,
          onDone: { target: 'done', actions: 'incrementLoadingProgress' },
          onError: 'fail',
        },
      },
      fail: { tags: 'loadingError', on: { RETRY: 'load' } },
      done: { type: 'final' },
    },
  } as const
}

/** Leads from the sign-in to the first page, and later from anywhere to the page that was asked for. */
export const appMobileMachine = setup({
  types: {
    context: {} as {
      /** Loads that are done. */
      loadingProgress: number
      /** The first page after the loads has been there. */
      hasOpened: boolean
    },
    events: {} as StartUpEvent,
    tags: {} as 'loadingError' | 'failed',
  },
  // Only the types: the store brings what needs the server, the router and the storage.
  actors: {} as Record<
    | Load
    | 'awaitLogin'
    | 'handlePostLogin'
    | 'transitionToRestore'
    | 'transitionToStoredMobileLaunchPage'
    | 'transitionToAuthenticatedAgenda',
    PromiseActorLogic<void>
  >,
  actions: {
    addUrlOpeningListener: () => {},
    setLaunchUrl: (_args, _params: { url: string }) => {},
    clearLaunchUrl: () => {},
    resetLoadingProgress: assign({ loadingProgress: 0 }),
    incrementLoadingProgress: assign({
      loadingProgress: ({ context }) => context.loadingProgress + 1,
    }),
  },
  delays: { untilNextTry: 10_000 },
}).createMachine({
  id: 'appMobile',
  context: { loadingProgress: 0, hasOpened: false },
  initial: 'unauthenticated',
  on: {
    RE_INITIALIZE_APP: '.unauthenticated',
    // Opened as soon as there are pages.
    URL_REOPEN: { actions: { type: 'setLaunchUrl', params: ({ event }) => event } },
  },
  states: {
    unauthenticated: {
      id: 'unauthenticated',
      entry: ['addUrlOpeningListener', assign({ hasOpened: false })],
      on: { RE_INITIALIZE_APP: {} },
      invoke: { src: 'awaitLogin', onDone: 'settingProfileData', onError: 'retryAfterDelay' },
    },
    settingProfileData: {
      invoke: { src: 'handlePostLogin', onDone: 'authenticated', onError: 'retryAfterDelay' },
    },
    retryAfterDelay: {
      tags: 'failed',
      on: { RETRY: 'unauthenticated' },
      after: { untilNextTry: 'unauthenticated' },
    },
    authenticated: {
      initial: 'loading',
      states: {
        loading: {
          entry: 'resetLoadingProgress',
          on: { CANCEL_LOADING: '#unauthenticated' },
          type: 'parallel',
          states: {
            loadUsersInfo: region('loadUsersInfo'),
            localization: region('loadLocale'),
            featureFlags: region('loadFeatureFlags'),
            getLookAndFeel: region('loadLookAndFeel'),
            initSettings: region('initSettings'),
            loadLanguages: region('loadLanguages'),
          },
          onDone: 'loaded',
        },
        loaded: {
          initial: 'transitioningToRestore',
          on: {
            RESET_PATH: '.transitioningToStoredMobileLaunchPage',
            URL_REOPEN: {
              target: '.transitioningToRestore',
              // A link that is refused must not bring back the one before it.
              actions: ['clearLaunchUrl', { type: 'setLaunchUrl', params: ({ event }) => event }],
            },
          },
          states: {
            transitioningToRestore: {
              invoke: {
                src: 'transitionToRestore',
                onDone: 'transitioned',
                onError: 'transitioningToStoredMobileLaunchPage',
              },
            },
            transitioningToStoredMobileLaunchPage: {
              invoke: {
                src: 'transitionToStoredMobileLaunchPage',
                onDone: 'transitioned',
                onError: 'transitioningToAuthenticatedAgenda',
              },
            },
            transitioningToAuthenticatedAgenda: {
              invoke: {
                src: 'transitionToAuthenticatedAgenda',
                onDone: 'transitioned',
                onError: [
                  // The page that was there still is.
                  { guard: ({ context }) => context.hasOpened, target: 'transitioned' },
                  { target: 'offline' },
                ],
              },
            },
            transitioned: { entry: ['clearLaunchUrl', assign({ hasOpened: true })] },
            offline: { tags: 'failed', on: { RETRY: 'transitioningToRestore' } },
          },
        },
      },
    },
  },
})
