import { assign, setup, type PromiseActorLogic } from 'xstate'
import type { FloorPlan } from '@/core/records/places/floorPlan'
import type { FoundColleague } from '@/core/records/people/foundColleague'

/** What somebody wants to see. */
export interface Choice {
  /** None for the map of buildings. */
  floorplanId?: number
  /** The place that is looked at. */
  locationId?: number
  /** A place that the plan moves close to. */
  zoomTo?: number
  /** Who was looked for, when the place was found through a colleague. */
  colleague?: FoundColleague
}

interface Context extends Choice {
  /** Of `floorplanId`; while another one is on its way, there is none. */
  floor?: FloorPlan
}

type Events = ({ type: 'SHOW' } & Choice) | { type: 'CLOSE_DETAILS_OVERLAY' } | { type: 'RETRY' }

/** Which floor or map is on screen, and the place that is looked at there. */
export const liveViewMachine = setup({
  types: { context: {} as Context, events: {} as Events },
  actors: {} as {
    /** Reads what everything else needs, and answers with what to begin with. */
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
        // Whoever was found stays on the plan when another place is picked.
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
