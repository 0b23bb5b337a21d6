import { assign, setup, type PromiseActorLogic } from 'xstate'
import type { RecurrenceInstance } from '@/core/records/reservations/recurrence'
import type { LocationConflict } from '@/reservation-form/formMachine'

/** Reloads a series' occurrences and conflicts as the user edits it. */
export const recurrenceMachine = setup({
  types: {
    context: {} as {
      instances: RecurrenceInstance[]
      conflicts: LocationConflict[]
      error?: unknown
    },
    input: {} as { conflicts: LocationConflict[] },
    events: {} as
      | { type: 'CHANGE_RECURRENCE' }
      /** An exception has changed. */
      | { type: 'HANDLE_EXCEPTION' }
      | { type: 'RETRY' | 'CANCEL' },
  },
  actors: {
    loadInstances: {} as PromiseActorLogic<RecurrenceInstance[]>,
    checkConflicts: {} as PromiseActorLogic<LocationConflict[]>,
  },
  guards: {
    /** The reservation repeats and has at least one place. */
    hasInstances: () => false,
  },
  actions: {
    forget: assign({ instances: [], conflicts: [] }),
    keepError: assign({ error: (_, { error }: { error: unknown }) => error }),
  },
}).createMachine({
  id: 'recurrence',
  context: ({ input }) => ({ ...input, instances: [] }),
  initial: 'deciding',
  on: {
    CHANGE_RECURRENCE: { target: '.settling', actions: 'forget', reenter: true },
    HANDLE_EXCEPTION: { target: '.checkingConflicts', reenter: true },
  },
  states: {
    /** Debounces typing. */
    settling: { after: { 100: 'deciding' } },
    deciding: { always: [{ guard: 'hasInstances', target: 'loadingInstances' }, 'idle'] },
    loadingInstances: {
      tags: 'busy',
      invoke: {
        src: 'loadInstances',
        onDone: [
          {
            guard: ({ event }) => event.output.length > 0,
            target: 'checkingConflicts',
            actions: assign({ instances: ({ event }) => event.output }),
          },
          { target: 'idle', actions: 'forget' },
        ],
        onError: {
          target: 'loadingFailed',
          actions: ['forget', { type: 'keepError', params: ({ event }) => event }],
        },
      },
    },
    checkingConflicts: {
      tags: 'busy',
      invoke: {
        src: 'checkConflicts',
        onDone: { target: 'idle', actions: assign({ conflicts: ({ event }) => event.output }) },
        onError: {
          target: 'checkingFailed',
          actions: { type: 'keepError', params: ({ event }) => event },
        },
      },
    },
    loadingFailed: { on: { RETRY: 'loadingInstances', CANCEL: 'unchecked' } },
    checkingFailed: {
      on: {
        RETRY: 'checkingConflicts',
        CANCEL: { target: 'unchecked', actions: assign({ conflicts: [] }) },
      },
    },
    /** The user dismissed a failure, so conflicts haven't been checked. */
    unchecked: { on: { RETRY: 'deciding' } },
    idle: {},
  },
})
