import { and, assign, fromPromise, not, setup } from 'xstate'
import { RULE_TYPES } from '@/core/codes'
import { copyReservation } from '@/core/records/reservations/copyReservation'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { isOutcomeUnknown } from '@/core/server/transport'
import { Refusal } from '@/session/saveFailure'
import { findOccurrence } from './loadOccurrence'
import type { ActionChoice, ReservationAction } from './reservationActions'

/** How an action ended: done, stopped by rules, or given up after a failure. */
export type ActionOutcome = 'done' | 'refused' | 'cancelled'

export interface ActionRequest {
  action: ReservationAction
  /** The reservation as the user saw it. */
  reservation: ReservationOccurrence
  choice: ActionChoice
}

interface ActionContext {
  /** The latest request; kept after it has finished. */
  request?: ActionRequest
  /** The record that the rules check and may change. An action that saves sends this record. */
  judged?: ReservationOccurrence
  /** The answer to an earlier try was lost. */
  mayBeDone: boolean
  outcome: ActionOutcome
  /** The error of the last failure. */
  error?: unknown
}

const empty: ActionContext = {
  request: undefined,
  judged: undefined,
  error: undefined,
  mayBeDone: false,
  outcome: 'cancelled',
}

/**
 * Runs one reservation action at a time: asks the action's question and runs the administrators'
 * rules, if it has any, then calls the server. Back in `idle`, the context holds the outcome.
 */
export const actionMachine = setup({
  types: {
    context: {} as ActionContext,
    events: {} as
      | ({ type: 'ACT' } & ActionRequest)
      | { type: 'CONFIRM' | 'RULES_PASSED' | 'RULES_FAILURE' }
      | { type: 'CANCEL' | 'RETRY' | 'CLEAR_CONTEXT' },
  },
  actors: {
    prepare: fromPromise(({ input }: { input: ActionContext }) => prepare(input)),
    perform: fromPromise(({ input }: { input: ActionContext }) => perform(input)),
  },
  guards: {
    asksUser: ({ context }) => !!context.request?.action.question,
    asksRules: ({ context }) => !!context.request?.action.rules,
    savesRecord: ({ context }) => !!context.request?.action.change,
    mayRetry: ({ context }) =>
      !!context.request?.action.mayRetry && !(context.error instanceof Refusal),
  },
  actions: {
    begin: assign(({ event }) => ({ ...empty, request: event.type === 'ACT' ? event : undefined })),
    finish: assign({ outcome: 'done' }),
    keepFailure: assign(({ context }, { error }: { error: unknown }) => ({
      error,
      mayBeDone: context.mayBeDone || isOutcomeUnknown(error),
    })),
  },
}).createMachine({
  id: 'actionMachine',
  context: empty,
  initial: 'idle',
  // Accepted in every state: one user's data must not be left for the next.
  on: { CLEAR_CONTEXT: { target: '.idle', actions: assign(empty) } },
  states: {
    idle: { on: { ACT: { target: 'asking', actions: 'begin' } } },
    asking: {
      always: { guard: not('asksUser'), target: 'confirmed' },
      on: { CONFIRM: 'confirmed', CANCEL: 'idle' },
    },
    confirmed: { always: [{ guard: 'asksRules', target: 'preparing' }, 'performing'] },
    preparing: {
      invoke: {
        src: 'prepare',
        input: ({ context }) => context,
        onDone: [
          {
            guard: ({ event }) => !!event.output,
            target: 'runningRules',
            actions: assign({ judged: ({ event }) => event.output }),
          },
          { target: 'idle', actions: 'finish' },
        ],
        onError: {
          target: 'failed',
          actions: { type: 'keepFailure', params: ({ event }) => event },
        },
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
        input: ({ context }) => context,
        onDone: { target: 'idle', actions: 'finish' },
        onError: {
          target: 'failed',
          actions: { type: 'keepFailure', params: ({ event }) => event },
        },
      },
    },
    failed: {
      on: {
        CANCEL: 'idle',
        RETRY: [
          // Colleagues may have changed the reservation while the dialog was open.
          { guard: and(['mayRetry', 'savesRecord']), target: 'preparing' },
          { guard: 'mayRetry', target: 'performing' },
        ],
      },
    },
  },
})

/** The record for the rules to check; undefined when there is nothing left to do. */
async function prepare(context: ActionContext) {
  if (!context.request) return undefined
  const { action, reservation, choice } = context.request
  if (action.change) {
    if (context.mayBeDone && (await isDone(context))) return undefined
    return action.change(reservation, choice)
  }
  const copy = copyReservation(reservation)
  copy.deleted = !!action.rules?.includes(RULE_TYPES.DELETE)
  return copy
}

async function perform(context: ActionContext) {
  if (!context.request) return
  const { action, reservation, choice } = context.request
  if (context.mayBeDone && !action.change && (await isDone(context))) return
  try {
    await action.perform(recordOf(context) ?? reservation, choice)
  } catch (error) {
    // A second try is refused when the first has arrived in the meantime.
    const isInDoubt = isOutcomeUnknown(error) || context.mayBeDone
    if (!isInDoubt || !(await isDone(context))) throw error
  }
}

function recordOf({ request, judged }: ActionContext) {
  return request?.action.change ? judged : request?.reservation
}

/** Reloads the reservation to see whether the action took effect. False if the reload fails. */
async function isDone(context: ActionContext) {
  const { request } = context
  const sent = recordOf(context)
  if (!request?.action.isDone || !sent) return false
  const now = await findOccurrence(request.reservation).catch(() => undefined)
  return now !== undefined && request.action.isDone(now, sent)
}
