import { assign, setup, type PromiseActorLogic } from 'xstate'
import type { Instant } from '@/core/dates/clocks'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'

/** A time range selected on one place. */
export interface FreeTime {
  place: number
  start: Instant
  end: Instant
}

interface Context {
  /** The selected occurrence. */
  reservation?: ReservationOccurrence
  /** The record that the form edits: that occurrence, or its whole series. */
  edited?: ReservationOccurrence
  /** Where a copy can be pasted. */
  freeTime?: FreeTime
}

export type SidePanelEvent =
  | { type: 'SHOW_SUMMARY' | 'EDIT_RESERVATION'; reservation: ReservationOccurrence }
  | { type: 'RESUME_SERIES'; reservation: ReservationOccurrence }
  | { type: 'OFFER_PASTE'; freeTime: FreeTime }
  | { type: 'EDIT' | 'EDIT_SERIES' | 'CLOSE_FORM' }

/** Which side panel is open: summary, form or paste. */
export const sidePanelMachine = setup({
  types: {
    context: {} as Context,
    events: {} as SidePanelEvent,
  },
  actors: {} as {
    /** Loads the current version of the occurrence or series. */
    loadEdited: PromiseActorLogic<
      ReservationOccurrence,
      { reservation?: ReservationOccurrence; isSeries: boolean }
    >
  },
  actions: {
    tellFailure: (_args, _params: { error: unknown }) => {},
  },
}).createMachine({
  id: 'scheduler',
  context: {},
  initial: 'hidden',
  on: {
    // These re-enter their state, so that an open panel switches to the new reservation.
    SHOW_SUMMARY: {
      target: '.summary',
      actions: assign(({ event }) => ({
        reservation: event.reservation,
        edited: undefined,
        freeTime: undefined,
      })),
    },
    EDIT_RESERVATION: {
      target: '.edit.occurrence',
      actions: assign(({ event: { reservation } }) => ({
        reservation,
        edited: reservation,
        freeTime: undefined,
      })),
    },
    RESUME_SERIES: {
      target: '.edit.series',
      actions: assign(({ event: { reservation } }) => ({ reservation, edited: reservation })),
    },
    OFFER_PASTE: {
      target: '.copy',
      actions: assign(({ event }) => ({
        reservation: undefined,
        edited: undefined,
        freeTime: event.freeTime,
      })),
    },
    CLOSE_FORM: '.hidden',
  },
  states: {
    hidden: { entry: assign({ reservation: undefined, edited: undefined, freeTime: undefined }) },
    summary: {
      initial: 'idle',
      states: {
        idle: { on: { EDIT: 'loadingOccurrence', EDIT_SERIES: 'loadingSeries' } },
        loadingOccurrence: {
          invoke: {
            src: 'loadEdited',
            input: ({ context }) => ({ reservation: context.reservation, isSeries: false }),
            onDone: {
              target: '#scheduler.edit.occurrence',
              actions: assign({ edited: ({ event }) => event.output }),
            },
            onError: {
              target: 'idle',
              actions: { type: 'tellFailure', params: ({ event }) => ({ error: event.error }) },
            },
          },
        },
        loadingSeries: {
          invoke: {
            src: 'loadEdited',
            input: ({ context }) => ({ reservation: context.reservation, isSeries: true }),
            onDone: {
              target: '#scheduler.edit.series',
              actions: assign({ edited: ({ event }) => event.output }),
            },
            onError: {
              target: 'idle',
              actions: { type: 'tellFailure', params: ({ event }) => ({ error: event.error }) },
            },
          },
        },
      },
    },
    copy: {},
    edit: {
      initial: 'occurrence',
      states: { occurrence: {}, series: {} },
    },
  },
})
