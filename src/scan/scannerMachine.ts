import { assign, setup, type CallbackActorLogic, type PromiseActorLogic } from 'xstate'

export type CameraEvent = { type: 'HIDDEN' | 'ENDED' }

/** Leads from asking for the camera to its picture, and back there after whatever comes between. */
export const scannerMachine = setup({
  types: {
    context: {} as { stream?: MediaStream; error?: unknown },
    events: {} as CameraEvent | { type: 'SHOWN' | 'RETRY' | 'BLOCKED' | 'PLAYS' },
  },
  actors: {} as {
    /** Also fetches what reads codes. */
    openCamera: PromiseActorLogic<MediaStream>
    /** Lets go of the camera at its end. */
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
        // Nobody is filmed by a page that they don't see.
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
