import { assign, fromPromise, setup } from 'xstate'
import { getChatContext } from '@/core/endpoints/chats'
import type { ChatChart, ChatContext } from '@/core/records/chat'
import { readChart } from './readChart'

interface Loaded {
  /** The server's own name for the chat, which may differ from the one in the address. */
  chatId: string
  instanceId: string
  chart: ChatChart
}

interface Wanted {
  chatId: string
  instanceId: string | null
}

/** Reads what a chat is made of, and then what was said in it before. */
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
      // Whatever is wrong with it is of no use to who wants to chat.
      if (!chart || !instanceid) throw {}
      return { chart, chatId: chatid || input.chatId, instanceId: instanceid }
    }),
    readContext: fromPromise(async ({ input }: { input?: string }) => {
      const stored = await getChatContext(input ?? '')
      // An empty answer is none: what is written over it next would be lost.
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
        // A new chat that has begun already must not begin once more.
        RETRY: [
          { guard: ({ context }) => !!context.loaded && !context.stored, target: 'readingContext' },
          { target: 'readingDefinition' },
        ],
      },
    },
  },
})
