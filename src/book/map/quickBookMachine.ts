import { assign, setup, type PromiseActorLogic } from 'xstate'

/** Books a place without the reservation form, where the administrators' rules allow it. */
export const quickBookMachine = setup({
  types: {
    context: {} as { failure?: unknown },
    events: {} as { type: 'BOOK' | 'RETRY' | 'CANCEL' },
  },
  actors: {} as {
    /** Asks nobody; false when the rules refuse. */
    check: PromiseActorLogic<boolean>
    /** Tells what the rules have against it. */
    judge: PromiseActorLogic<boolean>
    save: PromiseActorLogic<void>
  },
  actions: {
    keepFailure: assign(({ event }) => ({ failure: 'error' in event ? event.error : undefined })),
  },
}).createMachine({
  id: 'quick-book',
  context: {},
  initial: 'checking',
  states: {
    checking: {
      invoke: {
        src: 'check',
        onDone: [{ guard: ({ event }) => event.output, target: 'ready' }, { target: 'refused' }],
        // Whoever presses hears more of it.
        onError: 'ready',
      },
    },
    ready: { on: { BOOK: 'judging' } },
    refused: {},
    judging: {
      invoke: {
        src: 'judge',
        onDone: [{ guard: ({ event }) => event.output, target: 'saving' }, { target: 'refused' }],
        onError: 'ready',
      },
    },
    saving: {
      invoke: {
        src: 'save',
        onDone: 'saved',
        onError: { target: 'failed', actions: 'keepFailure' },
      },
    },
    saved: { type: 'final' },
    /** What the rules have agreed to is sent once more. */
    failed: { on: { RETRY: 'saving', CANCEL: 'ready' } },
  },
})
