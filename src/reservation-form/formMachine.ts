import { assign, setup, type PromiseActorLogic } from 'xstate'
import type { LocationResultRow } from '@/core/records/places/locationSearch'
import type { Saved } from '@/saving/tellSaved'

/** A place that another reservation holds at that time. */
export interface LocationConflict {
  locationID: number
  /** Of a series, the date in conflict; else when the reservation starts. */
  occurrenceDate?: Date
  reservationID?: string
}

export interface FormFailure {
  step: 'availability' | 'tags' | 'save'
  error: unknown
}

export type FormEvent =
  /** `EDITED`: somebody has changed what may bring conflicts or matters to the rules. */
  { type: 'EDITED' | 'SUBMIT' | 'RETRY' | 'CANCEL' }

export interface Checked {
  conflicts: LocationConflict[]
  /** The reservation's places with their tags. */
  locationInfos: LocationResultRow[]
}

const failedSave = (error: unknown) => ({ failure: { step: 'save' as const, error } })

/** From the opened form to the saved reservation. */
export const formMachine = setup({
  types: {
    context: {} as Checked & { failure?: FormFailure; saved?: Saved },
    input: {} as Pick<Checked, 'locationInfos'>,
    events: {} as FormEvent,
  },
  actors: {
    /** Finds out what to ask. */
    prepare: {} as PromiseActorLogic<void>,
    /** Fails with a `FormFailure`. */
    check: {} as PromiseActorLogic<Checked>,
    /** Asks the administrators' rules; false when they or the person stopped it. */
    judge: {} as PromiseActorLogic<boolean, { isSave: boolean }>,
    /** Reads the stored reservation; true when it has taken up what others have changed. */
    reread: {} as PromiseActorLogic<boolean>,
    save: {} as PromiseActorLogic<Saved>,
    /** Goes on from the saved reservation. */
    leave: {} as PromiseActorLogic<void, Saved | undefined>,
  },
  guards: {
    /** The rules have not yet seen the last edit. */
    isUnjudged: () => false,
    /** Scripts have changed what was checked. */
    isStale: () => false,
  },
}).createMachine({
  id: 'reservation-form',
  context: ({ input }) => ({ ...input, conflicts: [] }),
  initial: 'preparing',
  states: {
    preparing: { invoke: { src: 'prepare', onDone: 'checking', onError: 'checking' } },
    checking: {
      invoke: {
        src: 'check',
        onDone: [
          {
            guard: 'isUnjudged',
            target: 'judging',
            actions: assign(({ event }) => event.output),
          },
          { target: 'ready', actions: assign(({ event }) => event.output) },
        ],
        onError: {
          target: 'failed',
          actions: assign({ failure: ({ event }) => event.error as FormFailure }),
        },
      },
      on: { EDITED: { target: 'checking', reenter: true } },
    },
    /** The rules may change the reservation, and tell what they think of it. */
    judging: {
      invoke: { src: 'judge', input: { isSave: false }, onDone: 'ready', onError: 'ready' },
      on: { EDITED: 'checking' },
    },
    ready: {
      always: { guard: 'isStale', target: 'checking' },
      on: { EDITED: 'checking', SUBMIT: 'approving' },
    },
    approving: {
      tags: 'saving',
      invoke: {
        src: 'judge',
        input: { isSave: true },
        onDone: [{ guard: ({ event }) => event.output, target: 'rereading' }, { target: 'ready' }],
        onError: 'ready',
      },
    },
    /** What is taken up has been neither seen nor judged, so it waits for another press. */
    rereading: {
      tags: 'saving',
      invoke: {
        src: 'reread',
        onDone: [{ guard: ({ event }) => event.output, target: 'checking' }, { target: 'saving' }],
        onError: { target: 'failed', actions: assign(({ event }) => failedSave(event.error)) },
      },
    },
    saving: {
      tags: 'saving',
      invoke: {
        src: 'save',
        onDone: { target: 'leaving', actions: assign({ saved: ({ event }) => event.output }) },
        onError: { target: 'failed', actions: assign(({ event }) => failedSave(event.error)) },
      },
    },
    /** Saved it is, whatever becomes of the way to the next page. */
    leaving: {
      tags: 'saving',
      invoke: {
        src: 'leave',
        input: ({ context }) => context.saved,
        onDone: 'ready',
        onError: 'ready',
      },
    },
    failed: {
      exit: assign({ failure: undefined }),
      on: {
        RETRY: [
          { guard: ({ context }) => context.failure?.step === 'save', target: 'rereading' },
          { target: 'checking' },
        ],
        // Somebody else may have taken the place: the form then shows it, with ways out.
        CANCEL: [
          { guard: ({ context }) => context.failure?.step === 'save', target: 'checking' },
          { target: 'ready' },
        ],
      },
    },
  },
})
