import { assign, fromPromise, setup } from 'xstate'
import { getChatContext } from '@/core/endpoints/chats'
import type { ChatChart, ChatContext } from '@/core/records/chat'
import { readChart } from './readChart'

interface Loaded {
  /** The chat id that the server returned, which may differ from the one in the URL. */
  chatId: string
  instanceId: string
  chart: ChatChart
}

interface Wanted {
  chatId: string
  instanceId: string | null
}

/** Loads a chat's definition, then its stored context. */
export const loadMachine = setup({
  types: {} as {
    input: Wanted
    context: Wanted & { loaded?: Loaded; stored?: Partial<ChatContext>; failure?: unknown }
    /** BROKEN: the chart can't be run. */
    events: { type: 'RETRY' } | { type: 'BROKEN'; failure: unknown }
  },
  actors: {
    readDefinition: fromPromise(async ({ input }: { input: Wanted }): Promise<Loaded> => {
      const { chart, chatid, instanceid } = await readChart(input.chatId, input.instanceId)
      // No details: the user gets the general message for a failed load.
      if (!chart || !instanceid) throw {}
      return { chart, chatId: chatid || input.chatId, instanceId: instanceid }
    }),
    readContext: fromPromise(async ({ input }: { input?: string }) => {
      const stored = await getChatContext(input ?? '')
      // Treat an empty response as a failure, or the next save would overwrite the stored answers.
      if (!stored) throw {}
      return stored
    }),
  },
}).createMachine({
  initial: 'readingDefinition',
  context: ({ input }) => input,
  states: {
    readingDefinition: {
      tags: 'loading',
      invoke: {
        src: 'readDefinition',
        input: ({ context }) => context,
        onDone: {
          target: 'readingContext',
          actions: assign(({ event }) => ({ loaded: event.output })),
        },
        onError: { target: 'failed', actions: assign(({ event }) => ({ failure: event.error })) },
      },
    },
    readingContext: {
      tags: 'loading',
      invoke: {
        src: 'readContext',
        input: ({ context }) => context.loaded?.instanceId,
        onDone: { target: 'loaded', actions: assign(({ event }) => ({ stored: event.output })) },
        onError: { target: 'failed', actions: assign(({ event }) => ({ failure: event.error })) },
      },
    },
    loaded: {
      on: {
        BROKEN: { target: 'failed', actions: assign(({ event }) => ({ failure: event.failure })) },
      },
    },
    failed: {
      on: {
        // Loading a new chat's definition again would create a second instance.
        RETRY: [
          { guard: ({ context }) => !!context.loaded && !context.stored, target: 'readingContext' },
          { target: 'readingDefinition' },
        ],
      },
    },
  },
})
