/*
 * Takes a map from its first plan to a picture that can be shown. Library and picture load side by
 * side, and the machine is ready once both are there; later plans then load only a new picture.
 * UPDATEALL stores its plan in the context before loadImage starts again, so that actor gets the
 * newest one. An actor that fails leads to the failure state, from which RETRY or another plan
 * starts both loads again.
 */
import { assign, setup, type PromiseActorLogic } from 'xstate'
import type { FloorPlan } from './FloorPlan'
import type { Plan, PlanPicture } from './plan'

type Library = typeof FloorPlan

interface Context {
  /** The plan to show. */
  plan?: Plan
  /** The picture of `plan`, or the previous one while that is loading. */
  picture?: PlanPicture
  library?: Library
}

/**
 * An UPDATEALL without a plan clears the stored one, and loadImage then waits until the next
 * arrives. RETRY has an effect only in the failure state.
 */
type Events = { type: 'UPDATEALL'; plan?: Plan } | { type: 'RETRY' }

/** Gets a map's library and picture, and a new picture for each further plan. */
export const createMapMachine = setup({
  types: { context: {} as Context, events: {} as Events, input: {} as { plan?: Plan } },
  actors: {} as {
    prepMap: PromiseActorLogic<Library>
    /** Never settles without a plan; it is restarted when one arrives. */
    loadImage: PromiseActorLogic<PlanPicture, Plan | undefined>
  },
  actions: {
    keepPlan: assign(({ event }) => (event.type === 'UPDATEALL' ? { plan: event.plan } : {})),
  },
}).createMachine({
  id: 'create-map',
  context: ({ input }) => input,
  initial: 'loading',
  states: {
    loading: {
      type: 'parallel',
      states: {
        ol: {
          initial: 'loading',
          states: {
            loading: {
              invoke: {
                src: 'prepMap',
                onDone: {
                  target: 'done',
                  actions: assign({ library: ({ event }) => event.output }),
                },
                onError: '#create-map.failure',
              },
            },
            done: { type: 'final' },
          },
        },
        image: {
          initial: 'loading',
          states: {
            loading: {
              invoke: {
                src: 'loadImage',
                // Read on entry, after keepPlan has run. A plan that arrives during loading enters
                // this state again, even from done. That stops the old actor, so a slow earlier
                // picture can't replace a later one.
                input: ({ context }) => context.plan,
                onDone: {
                  target: 'done',
                  actions: assign({ picture: ({ event }) => event.output }),
                },
                onError: '#create-map.failure',
              },
            },
            done: { type: 'final' },
          },
          on: { UPDATEALL: { target: '.loading', actions: 'keepPlan' } },
        },
      },
      onDone: 'ready',
    },
    ready: {
      initial: 'idle',
      states: {
        idle: {},
        updating: {
          invoke: {
            src: 'loadImage',
            input: ({ context }) => context.plan,
            onDone: { target: 'idle', actions: assign({ picture: ({ event }) => event.output }) },
            onError: '#create-map.failure',
          },
        },
      },
      on: { UPDATEALL: { target: '.updating', reenter: true, actions: 'keepPlan' } },
    },
    failure: {
      on: { RETRY: 'loading', UPDATEALL: { target: 'loading', actions: 'keepPlan' } },
    },
  },
})
