import { assign, setup, type PromiseActorLogic } from 'xstate'
import type { Person } from '@/core/endpoints/people'
import type { CollabGroup } from '@/core/records/people/collabGroup'

export interface FoundContacts {
  people: readonly Person[]
  groups: readonly CollabGroup[]
}

interface SearchContext {
  /** As typed, not trimmed. */
  searchValue: string
  /** The latest results; kept until the next ones arrive. */
  found?: FoundContacts
  error?: unknown
}

type SearchEvent =
  | { type: 'FOCUS' }
  | { type: 'FOCUS_OUT' }
  | { type: 'SEARCH_VALUE_CHANGE'; value: string }
  | { type: 'RETRY' }
  | { type: 'CANCEL' }

/** Finds people and groups while somebody types. */
export const contactSearchMachine = setup({
  types: { context: {} as SearchContext, events: {} as SearchEvent },
  actors: {} as { search: PromiseActorLogic<FoundContacts, string> },
  actions: {
    take: assign(({ event }) =>
      event.type === 'SEARCH_VALUE_CHANGE' ? { searchValue: event.value } : {},
    ),
    forget: assign({ found: undefined }),
  },
  guards: {
    isBlank: ({ event }) => event.type === 'SEARCH_VALUE_CHANGE' && !event.value.trim(),
  },
}).createMachine({
  id: 'contact-search',
  context: { searchValue: '' },
  initial: 'closed',
  states: {
    closed: { on: { FOCUS: 'open' } },
    open: {
      initial: 'idle',
      on: {
        FOCUS_OUT: {
          target: 'closed',
          actions: ['forget', assign({ searchValue: '' })],
        },
      },
      states: {
        idle: {},
        debounce: {
          after: { 500: 'searching' },
          // No target, so that further typing doesn't restart the timer.
          on: {
            SEARCH_VALUE_CHANGE: [
              { guard: 'isBlank', target: 'idle', actions: ['take', 'forget'] },
              { actions: 'take' },
            ],
          },
        },
        searching: {
          invoke: {
            src: 'search',
            input: ({ context }) => context.searchValue.trim(),
            onDone: { target: 'idle', actions: assign({ found: ({ event }) => event.output }) },
            onError: { target: 'failed', actions: assign({ error: ({ event }) => event.error }) },
          },
        },
        failed: { on: { CANCEL: 'idle', RETRY: 'searching' } },
      },
    },
  },
  on: {
    SEARCH_VALUE_CHANGE: [
      { guard: 'isBlank', target: '.open.idle', actions: ['take', 'forget'] },
      { target: '.open.debounce', actions: 'take' },
    ],
  },
})
