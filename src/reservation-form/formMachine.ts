import { assign, setup, type PromiseActorLogic } from 'xstate'
import type { LocationResultRow } from '@/core/records/places/locationSearch'
import type { Saved } from '@/saving/tellSaved'

/** A place that another reservation holds at that time. */
export interface LocationConflict {
  locationID: number
  /** For a series, the conflicting date; otherwise the reservation's start. */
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
    /** Determines the booking form. */
    prepare: {} as PromiseActorLogic<void>,
    /** Fails with a `FormFailure`. */
    check: {} as PromiseActorLogic<Checked>,
    /** Runs the administrators' rules; false when they or the person stopped it. */
    judge: {} as PromiseActorLogic<boolean, { isSave: boolean }>,
    /** Reloads the stored reservation; true if somebody else's changes were merged in. */
    reread: {} as PromiseActorLogic<boolean>,
    save: {} as PromiseActorLogic<Saved>,
    /** Runs after the save, usually to leave the form. */
    leave: {} as PromiseActorLogic<void, Saved | undefined>,
  },
  guards: {
    /** The rules have not yet seen the last edit. */
    isUnjudged: () => false,
    /** Scripts have changed the reservation since the last conflict check. */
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
    /** Runs the rules after an edit. They may change the reservation and show messages. */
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
    /** Neither the user nor the rules have seen merged changes, so they need another submit. */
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
    /** The reservation is saved, so a failed navigation isn't reported as a failure. */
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
        // Somebody else may have taken the place: check again, so that the conflict is shown.
        CANCEL: [
          { guard: ({ context }) => context.failure?.step === 'save', target: 'checking' },
          { target: 'ready' },
        ],
      },
    },
  },
})
