import { assign, setup, type PromiseActorLogic } from 'xstate'
import type { Permissions } from './phoneShell'

/** The opt-in flow for automatic check-in. Also renews the registration on each agenda visit. */
export const autoCheckInMachine = setup({
  types: {
    context: {} as Permissions,
    events: {} as { type: 'OPTIN' },
  },
  actors: {} as {
    /** Resolves with an empty object when automatic check-in is switched off. */
    checkPermissions: PromiseActorLogic<Permissions>
    requestLocationPermission: PromiseActorLogic<Permissions>
    requestNotificationPermission: PromiseActorLogic<Permissions>
    registerToken: PromiseActorLogic<void>
  },
  actions: {
    /** Runs before the phone shows its own permission prompts. */
    closeSlideUp: () => {},
    tellLocationMissing: () => {},
    tellFailure: () => {},
  },
  guards: {
    hasLocationPermission: ({ context }) => context.location === 'granted',
    /** Notifications may be denied: check-in works without them. */
    hasDecided: ({ context: { location, notifications } }) =>
      location === 'granted' && !!notifications && notifications !== 'prompt',
  },
}).createMachine({
  id: 'onboarding-slideup',
  context: {},
  initial: 'checkPermissions',
  states: {
    checkPermissions: {
      invoke: {
        src: 'checkPermissions',
        onDone: { target: 'start', actions: assign(({ event }) => event.output) },
        onError: 'idle',
      },
    },
    start: { always: [{ guard: 'hasDecided', target: 'renewing' }, { target: 'idle' }] },
    // The login token and texts may have changed. Fails silently: the user only opened the agenda.
    renewing: { invoke: { src: 'registerToken', onDone: 'idle', onError: 'idle' } },
    idle: { on: { OPTIN: 'locationPermission' } },
    locationPermission: {
      entry: 'closeSlideUp',
      invoke: {
        src: 'requestLocationPermission',
        onDone: { target: 'afterLocation', actions: assign(({ event }) => event.output) },
        onError: { target: 'idle', actions: 'tellFailure' },
      },
    },
    afterLocation: {
      always: [
        { guard: 'hasDecided', target: 'register' },
        { guard: 'hasLocationPermission', target: 'notificationPermission' },
        { target: 'idle', actions: 'tellLocationMissing' },
      ],
    },
    notificationPermission: {
      invoke: {
        src: 'requestNotificationPermission',
        onDone: { target: 'register', actions: assign(({ event }) => event.output) },
        onError: { target: 'idle', actions: 'tellFailure' },
      },
    },
    register: {
      invoke: {
        src: 'registerToken',
        onDone: 'idle',
        onError: { target: 'idle', actions: 'tellFailure' },
      },
    },
  },
})
