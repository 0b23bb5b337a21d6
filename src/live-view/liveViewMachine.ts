import { assign, setup, type PromiseActorLogic } from 'xstate'
import type { FloorPlan } from '@/core/records/places/floorPlan'
import type { FoundColleague } from '@/core/records/people/foundColleague'

/** The map and place to show. */
export interface Choice {
  /** Undefined for the world map. */
  floorplanId?: number
  /** The selected place. */
  locationId?: number
  /** A place to zoom to. */
  zoomTo?: number
  /** The colleague who was searched for, if the place was found through them. */
  colleague?: FoundColleague
}

interface Context extends Choice {
  /** The floor of `floorplanId`; undefined while it is loading. */
  floor?: FloorPlan
}

type Events = ({ type: 'SHOW' } & Choice) | { type: 'CLOSE_DETAILS_OVERLAY' } | { type: 'RETRY' }

/** Tracks which floor or map is on screen, and the selected place. */
export const liveViewMachine = setup({
  types: { context: {} as Context, events: {} as Events },
  actors: {} as {
    /** Loads the initial data, and returns the map and place to show first. */
    prepare: PromiseActorLogic<Choice>
    loadFloor: PromiseActorLogic<FloorPlan, number>
  },
  guards: {
    isOtherFloor: ({ context, event }) =>
      event.type === 'SHOW' && event.floorplanId !== context.floorplanId,
  },
  actions: {
    choose: assign(({ context, event }) => {
      if (event.type !== 'SHOW') return {}
      const { floorplanId, locationId, zoomTo, colleague } = event
      return {
        floorplanId,
        locationId,
        zoomTo,
        // A located colleague stays on the plan when another place is picked.
        colleague: colleague ?? context.colleague,
      }
    }),
  },
}).createMachine({
  id: 'live-view',
  context: {},
  initial: 'preparing',
  states: {
    preparing: {
      invoke: {
        src: 'prepare',
        onDone: { target: 'shown', actions: assign(({ event }) => event.output) },
        onError: 'preparationFailed',
      },
    },
    preparationFailed: { on: { RETRY: 'preparing' } },
    shown: {
      initial: 'deciding',
      states: {
        deciding: {
          entry: assign({ floor: undefined }),
          always: [
            { guard: ({ context }) => !!context.floorplanId, target: 'loadingFloor' },
            { target: 'world' },
          ],
        },
        loadingFloor: {
          invoke: {
            src: 'loadFloor',
            input: ({ context }) => context.floorplanId ?? 0,
            onDone: { target: 'floor', actions: assign({ floor: ({ event }) => event.output }) },
            onError: 'floorFailed',
          },
        },
        floor: {},
        floorFailed: { on: { RETRY: 'loadingFloor' } },
        world: {},
      },
      on: {
        SHOW: [
          { guard: 'isOtherFloor', target: '.deciding', actions: 'choose' },
          { actions: 'choose' },
        ],
        CLOSE_DETAILS_OVERLAY: {
          actions: assign({ locationId: undefined, zoomTo: undefined }),
        },
      },
    },
  },
})
