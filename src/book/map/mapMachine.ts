import { assign, setup, type PromiseActorLogic } from 'xstate'
import type { FloorPlan } from '@/core/records/places/floorPlan'
import type { Spot } from './chooseSpot'

interface Context extends Spot {
  /** Somebody has left the plans for the map of buildings. */
  isWorldWanted: boolean
  /** Of `floorplanId`. While another one is on its way, there is none. */
  floor?: FloorPlan
}

type Events =
  | ({ type: 'OPEN' } & Spot)
  | { type: 'CLOSE' }
  /** The search has found other places, or others are free. */
  | { type: 'RESULTS_CHANGED' }
  | ({ type: 'SHOW' } & Spot)
  /** The map of buildings, with this place looked at. */
  | { type: 'SHOW_WORLD'; locationId?: number }
  | { type: 'RETRY' }

/** Which map stands beside the results of a search. */
export const mapMachine = setup({
  types: { context: {} as Context, events: {} as Events },
  actors: {} as {
    /** Finds out where to look among the results. */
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
        /** For the first results. */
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
        /** None of the places lies on one. */
        withoutPlan: {},
        failed: { on: { RETRY: 'choosing' } },
      },
    },
  },
})
