/*
 * Takes one status change from the user's pick to the finished update. `START` puts the date and
 * status into the context and leads either to a check of the day's reservations or straight to the
 * update. Answers are merged into the same change, which is the input of both requests. A failure
 * keeps the context, so `RETRY` repeats only the request that failed.
 */
import { assign, setup, type PromiseActorLogic } from 'xstate'
import { USER_STATUS, type UserStatus } from '@/core/codes'
import type { WallClock } from '@/core/dates/clocks'
import type { DayStatus, StatusChangeOptions } from '@/core/records/people/dayStatus'

/** What happens to the day's reservations. */
export interface StatusAnswers {
  releasepermanentlocations: boolean
  respondasremote: boolean
  declineinvitations: boolean
  releasedesks: boolean
}

/**
 * The answers are absent until the user has confirmed them.
 */
export interface StatusChange extends Partial<StatusAnswers> {
  date: WallClock
  status: UserStatus
}

interface Context {
  /** Holds its own date, since the selected day may change meanwhile. */
  change: StatusChange
  /**
   * Null until a check first finds something to ask.
   */
  updateOptions: StatusChangeOptions | null
}

type Events =
  | { type: 'START'; date: WallClock; status: UserStatus; current: DayStatus | null }
  | { type: 'CONFIRM'; answers: StatusAnswers }
  | { type: 'CANCEL' }
  | { type: 'RETRY' }

/**
 * Changes a day's work status. When it changes away from "in office", the user is first asked what
 * to do with that day's reservations, if there are any.
 */
export const geoStatusMachine = setup({
  types: { context: {} as Context, events: {} as Events, tags: {} as 'running' | 'failed' },
  actors: {} as {
    /**
     * Only types are declared here; whoever runs the machine must provide both actors.
     */
    statuschangeoptions: PromiseActorLogic<StatusChangeOptions, StatusChange>
    updateuserstatus: PromiseActorLogic<unknown, StatusChange>
  },
  actions: {
    setNewStatus: assign(({ context, event }) =>
      event.type === 'START' ? { change: { date: event.date, status: event.status } } : context,
    ),
    // This and the next action do nothing by themselves and are there to be replaced by whoever
    // runs the machine.
    closeStatusSwitcher: () => {},
    onStatusChange: () => {},
  },
  guards: {
    // From office and home to home asks, since the office is given up. Picking the office, or
    // starting from a day without a record, doesn't.
    requiresPrompts: ({ event }) =>
      event.type === 'START' &&
      event.status !== USER_STATUS.IN_OFFICE &&
      !!event.current?.status.includes(USER_STATUS.IN_OFFICE),
    // One answer stands for all four, as `CONFIRM` brings them together. False is an answer too,
    // hence the comparison with undefined. `START` replaces the whole change, so answers from an
    // earlier one don't count.
    hasAnswers: ({ context }) => context.change.releasedesks !== undefined,
  },
}).createMachine({
  id: 'geo-status',
  context: { change: { date: new Date(0), status: USER_STATUS.UNKNOWN }, updateOptions: null },
  initial: 'inactive',
  states: {
    inactive: {
      on: {
        START: [
          { guard: 'requiresPrompts', target: 'statusCheck', actions: 'setNewStatus' },
          { target: 'updating', actions: 'setNewStatus' },
        ],
      },
    },
    statusCheck: {
      tags: 'running',
      invoke: {
        src: 'statuschangeoptions',
        input: ({ context }) => context.change,
        onDone: [
          {
            // Without this guard, a day with no affected reservations would stop at an empty
            // prompt.
            guard: ({ event }) => hasQuestions(event.output),
            target: 'confirmPrompts',
            actions: assign({ updateOptions: ({ event }) => event.output }),
          },
          { target: 'updating' },
        ],
        onError: 'checkFailed',
      },
    },
    confirmPrompts: {
      on: {
        CONFIRM: {
          target: 'updating',
          actions: assign({
            // Keeps the date and status and adds the answers, so a retry after a failed update
            // sends them again.
            change: ({ context, event }) => ({ ...context.change, ...event.answers }),
          }),
        },
        CANCEL: 'inactive',
      },
    },
    updating: {
      tags: 'running',
      invoke: {
        src: 'updateuserstatus',
        input: ({ context }) => context.change,
        onDone: [
          {
            guard: 'hasAnswers',
            target: 'inactive',
            actions: ['closeStatusSwitcher', 'onStatusChange'],
          },
          { target: 'inactive', actions: 'closeStatusSwitcher' },
        ],
        onError: 'updateFailed',
      },
    },
    checkFailed: { tags: 'failed', on: { RETRY: 'statusCheck', CANCEL: 'inactive' } },
    updateFailed: { tags: 'failed', on: { RETRY: 'updating', CANCEL: 'inactive' } },
  },
})

/** Whether the user must be asked what to do with the day's reservations. */
export function hasQuestions(options: StatusChangeOptions) {
  // Flags that are missing or null count as false, so `{}` means no questions.
  const { permanentlocationstorelease, attendingreservations } = options
  const { hostingreservations, deskreservationsexist } = options
  return [
    permanentlocationstorelease,
    attendingreservations,
    hostingreservations,
    deskreservationsexist,
  ].some(Boolean)
}
