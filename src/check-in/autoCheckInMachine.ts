import { assign, setup, type PromiseActorLogic } from 'xstate'
import type { Permissions } from './phoneShell'

/** How somebody agrees to automatic check-in, and how it is renewed with every visit to the agenda. */
export const autoCheckInMachine = setup({
  types: {
    context: {} as Permissions,
    events: {} as { type: 'OPTIN' },
  },
  actors: {} as {
    /** Nothing is known where automatic check-in is not wanted. */
    checkPermissions: PromiseActorLogic<Permissions>
    requestLocationPermission: PromiseActorLogic<Permissions>
    requestNotificationPermission: PromiseActorLogic<Permissions>
    registerToken: PromiseActorLogic<void>
  },
  actions: {
    /** The phone's own questions follow. */
    closeSlideUp: () => {},
    tellLocationMissing: () => {},
    tellFailure: () => {},
  },
  guards: {
    hasLocationPermission: ({ context }) => context.location === 'granted',
    /** Without notices people are checked in all the same. */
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
    // The login token and the texts may be others by now. Who only opens the agenda is not told.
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
