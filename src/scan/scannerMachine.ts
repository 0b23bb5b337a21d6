import { assign, setup, type CallbackActorLogic, type PromiseActorLogic } from 'xstate'

export type CameraEvent = { type: 'HIDDEN' | 'ENDED' }

/** The camera's life cycle: opening, running, and reopening after a pause, refusal or failure. */
export const scannerMachine = setup({
  types: {
    context: {} as { stream?: MediaStream; error?: unknown },
    events: {} as CameraEvent | { type: 'SHOWN' | 'RETRY' | 'BLOCKED' | 'PLAYS' },
  },
  actors: {} as {
    /** Also loads the QR decoder. */
    openCamera: PromiseActorLogic<MediaStream>
    /** Releases the camera when it is stopped. */
    holdCamera: CallbackActorLogic<CameraEvent, MediaStream | undefined>
  },
  guards: {
    isRefusal: (_, { error }: { error: unknown }) =>
      error instanceof DOMException && ['NotAllowedError', 'SecurityError'].includes(error.name),
  },
}).createMachine({
  id: 'scanner',
  context: {},
  initial: 'opening',
  states: {
    opening: {
      invoke: {
        src: 'openCamera',
        onDone: { target: 'open', actions: assign({ stream: ({ event }) => event.output }) },
        onError: [
          {
            guard: { type: 'isRefusal', params: ({ event }) => ({ error: event.error }) },
            target: 'refused',
          },
          { target: 'failed', actions: assign({ error: ({ event }) => event.error }) },
        ],
      },
    },
    open: {
      invoke: { src: 'holdCamera', input: ({ context }) => context.stream },
      on: {
        // Release the camera while the page is hidden, for privacy.
        HIDDEN: 'paused',
        ENDED: { target: 'failed', actions: assign({ error: undefined }) },
      },
      initial: 'running',
      states: {
        running: { on: { BLOCKED: 'needsTap' } },
        // Some phones play no video before somebody has touched the page.
        needsTap: { on: { PLAYS: 'running' } },
      },
    },
    paused: { on: { SHOWN: 'opening' } },
    refused: { on: { RETRY: 'opening' } },
    failed: { on: { RETRY: 'opening' } },
  },
})
