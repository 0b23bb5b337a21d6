import { assign, setup, type PromiseActorLogic } from 'xstate'
import type { FloorPlan } from '@/core/records/places/floorPlan'
import type { Spot } from './chooseSpot'

interface Context extends Spot {
  /** The user has switched to the world map. */
  isWorldWanted: boolean
  /** The floor of `floorplanId`; undefined while it is loading. */
  floor?: FloorPlan
}

type Events =
  | ({ type: 'OPEN' } & Spot)
  | { type: 'CLOSE' }
  /** The search has found other places, or others are free. */
  | { type: 'RESULTS_CHANGED' }
  | ({ type: 'SHOW' } & Spot)
  /** Shows the world map, with this place as the current one. */
  | { type: 'SHOW_WORLD'; locationId?: number }
  | { type: 'RETRY' }

/** Decides which map is shown with the search results. */
export const mapMachine = setup({
  types: { context: {} as Context, events: {} as Events },
  actors: {} as {
    /** Chooses the plan and place to show for the current results. */
    choose: PromiseActorLogic<Spot, Spot>
    loadFloor: PromiseActorLogic<FloorPlan, number>
  },
  guards: {
    isSamePlan: ({ context, event }) =>
      event.type === 'SHOW' && !!context.floor && event.floorplanId === context.floorplanId,
  },
  actions: {
    take: assign(({ context, event }) => {
      if (event.type !== 'OPEN' && event.type !== 'SHOW') return {}
      const { floorplanId, locationId, isColleague } = event
      const floor = floorplanId === context.floorplanId ? context.floor : undefined
      return { floorplanId, locationId, isColleague, floor, isWorldWanted: false }
    }),
  },
}).createMachine({
  id: 'book-map',
  context: { isWorldWanted: false },
  initial: 'none',
  states: {
    none: { on: { OPEN: { target: 'shown', actions: 'take' } } },
    shown: {
      initial: 'waiting',
      on: {
        CLOSE: 'none',
        RESULTS_CHANGED: '.choosing',
        SHOW: [
          { guard: 'isSamePlan', target: '.plan', actions: 'take' },
          { target: '.loadingFloor', actions: 'take' },
        ],
        SHOW_WORLD: {
          target: '.world',
          actions: assign(({ event }) => ({
            isWorldWanted: true,
            locationId: event.locationId,
            isColleague: false,
            floorplanId: undefined,
            floor: undefined,
          })),
        },
      },
      states: {
        /** Waiting for the first results. */
        waiting: {},
        choosing: {
          invoke: {
            src: 'choose',
            input: ({ context }) => context,
            onDone: {
              target: 'deciding',
              actions: assign(({ context, event: { output } }) => ({
                floorplanId: output.floorplanId,
                locationId: output.locationId,
                isColleague: output.isColleague,
                floor: output.floorplanId === context.floorplanId ? context.floor : undefined,
              })),
            },
            onError: 'failed',
          },
        },
        deciding: {
          always: [
            { guard: ({ context }) => context.isWorldWanted, target: 'world' },
            { guard: ({ context }) => !context.floorplanId, target: 'withoutPlan' },
            { guard: ({ context }) => !!context.floor, target: 'plan' },
            { target: 'loadingFloor' },
          ],
        },
        loadingFloor: {
          invoke: {
            src: 'loadFloor',
            input: ({ context }) => context.floorplanId ?? 0,
            onDone: { target: 'plan', actions: assign({ floor: ({ event }) => event.output }) },
            onError: 'failed',
          },
        },
        plan: {},
        world: {},
        /** None of the results is on a floor plan. */
        withoutPlan: {},
        failed: { on: { RETRY: 'choosing' } },
      },
    },
  },
})
