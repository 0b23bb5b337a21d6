import { assign, fromPromise, setup } from 'xstate'

interface SearchContext<Found> {
  /** The search text, untrimmed. */
  input: string
  /** The last result, kept until the next one arrives. */
  data?: Found
  error?: unknown
  /** The next page is being loaded, rather than a new search. */
  isMore: boolean
}

type SearchEvent = { type: 'SEARCH'; input: string } | { type: 'MORE' } | { type: 'RETRY' }

/** Runs a search. `former` is the result so far when loading the next page. */
export type Load<Found> = (input: string, former?: Found) => Promise<Found>

/** In milliseconds. */
const DEBOUNCE_INPUT_DELAY = 450

/** A debounced search. New input discards the pending response. */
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
            // Keep the loaded pages when only the next one fails.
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
