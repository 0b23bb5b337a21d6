import { assign, setup, type PromiseActorLogic } from 'xstate'

type StartUpEvent =
  | { type: 'RETRY' | 'CANCEL_LOADING' | 'RESET_PATH' | 'RE_INITIALIZE_APP' }
  | { type: 'URL_REOPEN'; url: string }

/** The loads that run in parallel after the sign-in. */
export type Load =
  | 'loadUsersInfo'
  | 'loadLocale'
  | 'loadFeatureFlags'
  | 'loadLookAndFeel'
  | 'initSettings'
  | 'loadLanguages'

/** The parallel region of one load, which can fail and be retried independently. */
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

/** The start-up, from the sign-in to the first page. Later it opens links and the launch page. */
export const appMobileMachine = setup({
  types: {
    context: {} as {
      /** The number of finished loads. */
      loadingProgress: number
      /** The first page after the loads has opened. */
      hasOpened: boolean
    },
    events: {} as StartUpEvent,
    tags: {} as 'loadingError' | 'failed',
  },
  // Only the types: the store provides the actors, which need the server, router and storage.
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
    // Store the link; it is opened once the loads are done.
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
              // Clear first, so that a rejected link doesn't open the previously stored one.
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
                  // A page is already open, so stay on it.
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
