import { assign, fromPromise, setup } from 'xstate'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import type { ActionChoice, ReservationAction } from './reservationActions'

/** How an action ended: done, stopped by rules, or given up after a failure. */
export type ActionOutcome = 'done' | 'refused' | 'cancelled'

export interface ActionRequest {
  action: ReservationAction
  reservation: ReservationOccurrence
  choice: ActionChoice
}

interface ActionContext {
  /** The last one, also after its end. */
  request?: ActionRequest
  outcome: ActionOutcome
  /** What the server or the network said to the last failure. */
  error?: unknown
}

/**
 * Does one thing at a time with a reservation: asks the administrators' rules where there are any,
 * then the server. Back in `idle` the outcome stands in the context.
 */
export const actionMachine = setup({
  types: {
    context: {} as ActionContext,
    events: {} as
      | ({ type: 'ACT' } & ActionRequest)
      | { type: 'RULES_PASSED' | 'RULES_FAILURE' | 'CANCEL' | 'RETRY' | 'CLEAR_CONTEXT' },
  },
  actors: {
    perform: fromPromise<unknown, ActionRequest | undefined>(async ({ input }) =>
      input?.action.perform(input.reservation, input.choice),
    ),
  },
  guards: {
    asksRules: ({ event }) => event.type === 'ACT' && event.action.rules !== undefined,
    mayRetry: ({ context }) => !!context.request?.action.mayRetry,
  },
  actions: {
    begin: assign({
      request: ({ event }) => (event.type === 'ACT' ? event : undefined),
      outcome: 'cancelled',
    }),
  },
}).createMachine({
  id: 'actionMachine',
  context: { outcome: 'cancelled' },
  initial: 'idle',
  // From anywhere: nothing of one person may be left for the next one.
  on: {
    CLEAR_CONTEXT: {
      target: '.idle',
      actions: assign({ request: undefined, error: undefined, outcome: 'cancelled' }),
    },
  },
  states: {
    idle: {
      on: {
        ACT: [
          { guard: 'asksRules', target: 'runningRules', actions: 'begin' },
          { target: 'performing', actions: 'begin' },
        ],
      },
    },
    runningRules: {
      on: {
        RULES_PASSED: 'performing',
        RULES_FAILURE: { target: 'idle', actions: assign({ outcome: 'refused' }) },
      },
    },
    performing: {
      invoke: {
        src: 'perform',
        input: ({ context }) => context.request,
        onDone: { target: 'idle', actions: assign({ outcome: 'done' }) },
        onError: { target: 'failed', actions: assign({ error: ({ event }) => event.error }) },
      },
    },
    failed: {
      on: { CANCEL: 'idle', RETRY: { guard: 'mayRetry', target: 'performing' } },
    },
  },
})
