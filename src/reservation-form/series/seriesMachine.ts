import { assign, setup, type PromiseActorLogic } from 'xstate'
import type { getRecurrenceSummary } from '@/core/endpoints/reservationChanges'
import type { LocationConflict } from '../formMachine'

export type RecurrenceSummary = Awaited<ReturnType<typeof getRecurrenceSummary>>

/** Loads a series' conflicting dates and its description, alongside `formMachine`. */
export const seriesMachine = setup({
  types: {
    context: {} as {
      conflicts: LocationConflict[]
      summary?: RecurrenceSummary
      error?: unknown
    },
    events: {} as { type: 'CHECK' | 'DESCRIBE' | 'RETRY' | 'CANCEL' },
  },
  actors: {
    /** Empty when the reservation isn't a whole series. */
    findConflicts: {} as PromiseActorLogic<LocationConflict[]>,
    /** Undefined when the reservation doesn't repeat. */
    describe: {} as PromiseActorLogic<RecurrenceSummary | undefined>,
  },
  actions: {
    keepError: assign({ error: (_, { error }: { error: unknown }) => error }),
  },
}).createMachine({
  id: 'series',
  type: 'parallel',
  context: { conflicts: [] },
  states: {
    conflicts: {
      initial: 'checking',
      on: { CHECK: '.checking' },
      states: {
        checking: {
          invoke: {
            src: 'findConflicts',
            onDone: {
              target: 'idle',
              actions: assign({ conflicts: ({ event }) => event.output }),
            },
            onError: {
              target: 'failed',
              actions: { type: 'keepError', params: ({ event }) => event },
            },
          },
        },
        failed: { on: { RETRY: 'checking', CANCEL: 'idle' } },
        idle: {},
      },
    },
    summary: {
      initial: 'loading',
      on: { DESCRIBE: '.loading' },
      states: {
        loading: {
          invoke: {
            src: 'describe',
            onDone: {
              target: 'idle',
              actions: assign({ summary: ({ event }) => event.output }),
            },
            onError: {
              target: 'failed',
              actions: { type: 'keepError', params: ({ event }) => event },
            },
          },
        },
        failed: { on: { RETRY: 'loading', CANCEL: 'idle' } },
        idle: {},
      },
    },
  },
})
