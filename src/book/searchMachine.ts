import { assign, fromPromise, setup } from 'xstate'
import type { LocationAvailability } from '@/core/records/places/locationSearch'
import type { SearchResults } from './searchReply'

/** Milliseconds after which results are shown even if their checks haven't finished. */
const PATIENCE = 1000

/** Pages load automatically up to this many rows; after that the user has to ask for more. */
export const AUTOMATIC_ROWS = 50

/** The step in progress, or the one that failed. */
export type SearchStep = 'search' | 'more' | 'availability' | 'layer rules'

/** By place: whether the rules of the active layers let it be booked. */
export type Verdicts = ReadonlyMap<number, boolean>

export interface SearchContext {
  step: SearchStep
  results?: SearchResults
  /** The number of rows to show. The others are still being checked. */
  shown: number
  /** Reservations that block places at the searched time; undefined while unknown. */
  holds?: readonly LocationAvailability[]
  verdicts: Verdicts
  failure?: unknown
}

type SearchEvent =
  /** The criteria have changed: abandons the running step and starts again. */
  | { type: 'SEARCH' }
  | { type: 'MORE' }
  | { type: 'RETRY' }
  /** Continues without the failed step. */
  | { type: 'CANCEL' }

/** Finds places page by page, then checks whether they are free and allowed. */
export const searchMachine = setup({
  types: {} as { context: SearchContext; events: SearchEvent },
  actors: {
    /** A new search, or the next page of the given results. */
    load: fromPromise<SearchResults, SearchResults | undefined>(neverProvided),
    readHolds: fromPromise<readonly LocationAvailability[], SearchResults | undefined>(
      neverProvided,
    ),
    /** Runs the layer rules for rows without a verdict; adds none when no layer has rules. */
    judge: fromPromise<Verdicts, SearchContext>(neverProvided),
  },
  guards: {
    hasMore: ({ context: { results } }) => !!results && results.rows.length < results.total,
    isLoading: ({ context: { step } }) => step === 'search' || step === 'more',
    isJudging: ({ context: { step } }) => step === 'layer rules',
    canRest: ({ context: { step } }) => step !== 'search',
    foundOnlyRefused: ({ context: { results, holds = [], verdicts } }) => {
      if (!results?.rows.length || results.rows.length >= results.total) return false
      if (!verdicts.size || results.rows.length >= AUTOMATIC_ROWS) return false
      const held = new Set(holds.map(({ locationid }) => locationid))
      return results.rows.every(
        ({ locationid }) => held.has(locationid) || !verdicts.get(locationid),
      )
    },
  },
  actions: {
    showAll: assign({ shown: ({ context: { results } }) => results?.rows.length ?? 0 }),
  },
}).createMachine({
  context: { step: 'search', shown: 0, verdicts: new Map() },
  initial: 'loading',
  on: {
    SEARCH: {
      target: '.loading',
      actions: assign({ step: 'search', shown: 0, holds: undefined, verdicts: new Map() }),
    },
  },
  states: {
    loading: {
      invoke: {
        src: 'load',
        input: ({ context: { step, results } }) => (step === 'more' ? results : undefined),
        onDone: { target: 'sifting', actions: assign({ results: ({ event }) => event.output }) },
        onError: { target: 'failed', actions: assign({ failure: ({ event }) => event.error }) },
      },
    },
    sifting: {
      initial: 'checking',
      after: { [PATIENCE]: { actions: 'showAll' } },
      states: {
        checking: {
          entry: assign({ step: 'availability' }),
          invoke: {
            src: 'readHolds',
            input: ({ context }) => context.results,
            onDone: {
              target: 'layerRules',
              actions: assign({ holds: ({ event }) => event.output }),
            },
            onError: {
              target: '#failed',
              actions: assign({ holds: undefined, failure: ({ event }) => event.error }),
            },
          },
        },
        layerRules: {
          entry: assign({ step: 'layer rules' }),
          invoke: {
            src: 'judge',
            input: ({ context }) => context,
            onDone: {
              target: '#judged',
              actions: assign({ verdicts: ({ event }) => event.output }),
            },
            onError: {
              target: '#failed',
              actions: assign({ failure: ({ event }) => event.error }),
            },
          },
        },
      },
    },
    judged: {
      id: 'judged',
      always: [
        { guard: 'foundOnlyRefused', target: 'loading', actions: assign({ step: 'more' }) },
        { target: 'resting' },
      ],
    },
    resting: {
      entry: 'showAll',
      on: { MORE: { guard: 'hasMore', target: 'loading', actions: assign({ step: 'more' }) } },
    },
    failed: {
      id: 'failed',
      exit: assign({ failure: undefined }),
      on: {
        RETRY: [
          { guard: 'isLoading', target: 'loading' },
          { guard: 'isJudging', target: 'sifting.layerRules' },
          { target: 'sifting' },
        ],
        CANCEL: { guard: 'canRest', target: 'resting' },
      },
    },
  },
})

function neverProvided(): never {
  throw new Error('The page provides this')
}
