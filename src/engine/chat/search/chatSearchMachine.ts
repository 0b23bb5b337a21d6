import { assign, fromPromise, setup } from 'xstate'

interface SearchContext<Found> {
  /** As it was typed. */
  input: string
  /** The last answer; it stays until the next one is here. */
  data?: Found
  error?: unknown
  /** More is wanted of what was found. */
  isMore: boolean
}

type SearchEvent = { type: 'SEARCH'; input: string } | { type: 'MORE' } | { type: 'RETRY' }

/** What a search finds; `former` is what it is to go on from. */
export type Load<Found> = (input: string, former?: Found) => Promise<Found>

/** From the last letter to the search, in milliseconds. */
const DEBOUNCE_INPUT_DELAY = 450

/** Searches once somebody has stopped typing. Whatever is on its way then belongs to another text. */
export function chatSearchMachine<Found>(load: Load<Found>) {
  return setup({
    types: { context: {} as SearchContext<Found>, events: {} as SearchEvent },
    actors: {
      load: fromPromise<Found, Pick<SearchContext<Found>, 'input' | 'data'>>(({ input }) =>
        load(input.input, input.data),
      ),
    },
  }).createMachine({
    id: 'chat-search',
    context: { input: '', isMore: false },
    initial: 'idle',
    states: {
      idle: { on: { MORE: { target: 'loading', actions: assign({ isMore: true }) } } },
      debouncing: { after: { [DEBOUNCE_INPUT_DELAY]: 'loading' } },
      loading: {
        invoke: {
          src: 'load',
          input: ({ context: { input, data, isMore } }) => ({
            input,
            data: isMore ? data : undefined,
          }),
          onDone: {
            target: 'idle',
            actions: assign({ data: ({ event }) => event.output, error: undefined }),
          },
          onError: {
            target: 'failure',
            // What is there already stays when only the rest doesn't come.
            actions: assign({
              data: ({ context }) => (context.isMore ? context.data : undefined),
              error: ({ event }) => event.error,
            }),
          },
        },
      },
      failure: { on: { RETRY: 'loading' } },
    },
    on: {
      SEARCH: [
        {
          guard: ({ event }) => !event.input.trim(),
          target: '.idle',
          actions: assign({ input: '', data: undefined, isMore: false }),
        },
        {
          target: '.debouncing',
          reenter: true,
          actions: assign({ input: ({ event }) => event.input, isMore: false }),
        },
      ],
    },
  })
}
