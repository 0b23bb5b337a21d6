/*
 * Runs a polling loop: load, follow up the answer, wait 3 seconds, load again. An answer is stored
 * in the context first, then handed to the caller, and then user data and location data are
 * reloaded one after the other if it says they changed. Failures lead back to loading after the
 * same delay, until ten in a row end in a notification that waits for `RETRY` or
 * `DEACTIVATE_SYNC`. A change the user makes sets `isPullWanted`, which skips the delay after the
 * current answer has been followed up.
 */
import { assign, setup, type PromiseActorLogic } from 'xstate'
import type { PulledChanges } from '@/core/endpoints/pulls'

/** The answer to the last pull, and how the pulls are going. */
export interface SyncContext extends Omit<PulledChanges, 'serverTime'> {
  /** Pulls that failed in a row. */
  failedCount: number
  /** Why the last one failed. */
  error?: unknown
  /** The next answer counts as one with changed reservations. */
  accelerator: boolean
  /** An immediate pull was requested; one that is already in flight may miss the change. */
  isPullWanted: boolean
}

/**
 * Without a target the event sets the flag and leaves the state alone, so a pull under way isn't
 * restarted. Shared by the two states that react to it.
 */
const wantPull = { PENDING_RESERVATION_CHANGE: { actions: 'wantPull' } } as const

/**
 * Polls for changes. The caller provides the request, the handling of responses, and the
 * notification after repeated failures.
 */
export const syncDataMachine = setup({
  types: {
    context: {} as SyncContext,
    input: {} as Pick<SyncContext, 'transDate'>,
    events: {} as {
      type: 'ACTIVATE_SYNC' | 'DEACTIVATE_SYNC' | 'PENDING_RESERVATION_CHANGE' | 'RETRY'
    },
  },
  actors: {} as {
    /**
     * Gets the whole context as input. `transDate` says from when to report changes.
     */
    loadSyncData: PromiseActorLogic<PulledChanges, SyncContext>
    /**
     * A failed reload counts as finished, here and for the locations, so it can't stop the
     * polling.
     */
    syncUserData: PromiseActorLogic<void>
    syncLocationData: PromiseActorLogic<void>
  },
  actions: {
    // Does nothing until the caller provides its own. Runs after the answer is in the context but
    // before `accelerator` is cleared, so the handler can still read that flag. The full answer
    // comes as a parameter because the context leaves out `serverTime`.
    syncAgendaTimer: (_action, _params: { answer: PulledChanges }) => {},
    notifyLoadSyncDataHasFailed: () => {},
    wantPull: assign({ isPullWanted: true }),
  },
  guards: {
    /** The device has no network, so the failure doesn't count towards `failedCount`. */
    isCutOff: () => false,
    hasUserChanges: ({ context }) => context.user,
    // Asked twice: right after the answer, and again once the user data has been reloaded.
    hasLocationChanges: ({ context }) => context.location,
    isPullWanted: ({ context }) => context.isPullWanted,
    // Checked when the delay after a failure ends, so the notification comes 3 seconds after the
    // tenth one. A failure while cut off leaves the count as it is.
    hasFailedTooOften: ({ context }) => context.failedCount >= 10,
  },
  delays: { untilNextPull: 3000 },
}).createMachine({
  id: 'sync-data',
  // The `true` values hold until the first answer, which replaces them before the guards read
  // them. What the caller supplies is the timestamp to start from.
  context: ({ input }) => ({
    user: true,
    location: true,
    reservations: true,
    notifications: [],
    transDate: input.transDate,
    failedCount: 0,
    accelerator: false,
    isPullWanted: false,
  }),
  initial: 'inactive',
  states: {
    inactive: { on: { ACTIVATE_SYNC: 'loadingSyncData' } },
    loadingSyncData: {
      entry: assign(({ context }) => ({
        accelerator: context.accelerator || context.isPullWanted,
        isPullWanted: false,
      })),
      on: { ...wantPull, DEACTIVATE_SYNC: 'inactive' },
      invoke: {
        src: 'loadSyncData',
        // On entry a wanted pull has already become `accelerator`, and `isPullWanted` is free to
        // record changes made during this pull. `accelerator` outlives a failure, so the retry
        // still counts as wanted.
        input: ({ context }) => context,
        onDone: {
          target: 'loadedSyncData',
          actions: [
            assign(({ event: { output } }) => ({
              user: output.user,
              location: output.location,
              reservations: output.reservations,
              notifications: output.notifications,
              transDate: output.transDate,
              failedCount: 0,
              error: undefined,
            })),
            { type: 'syncAgendaTimer', params: ({ event }) => ({ answer: event.output }) },
            assign({ accelerator: false }),
          ],
        },
        onError: [
          { guard: 'isCutOff', target: 'loadSyncDataFailed' },
          {
            target: 'loadSyncDataFailed',
            actions: assign(({ context, event }) => ({
              failedCount: context.failedCount + 1,
              error: event.error,
            })),
          },
        ],
      },
    },
    loadedSyncData: {
      on: { ...wantPull, DEACTIVATE_SYNC: 'inactive' },
      initial: 'init',
      states: {
        init: {
          always: [
            { guard: 'hasUserChanges', target: 'syncingUserData' },
            { guard: 'hasLocationChanges', target: 'syncingLocationData' },
            { target: 'syncSequenceDone' },
          ],
        },
        syncingUserData: {
          invoke: {
            src: 'syncUserData',
            onDone: 'userDataSynced',
            onError: 'userDataSynced',
          },
        },
        userDataSynced: {
          always: [
            { guard: 'hasLocationChanges', target: 'syncingLocationData' },
            { target: 'syncSequenceDone' },
          ],
        },
        syncingLocationData: {
          invoke: {
            src: 'syncLocationData',
            onDone: 'syncSequenceDone',
            onError: 'syncSequenceDone',
          },
        },
        syncSequenceDone: {
          // Only after the reloads above: the server reports each change just once.
          always: { guard: 'isPullWanted', target: '#sync-data.loadingSyncData' },
          after: { untilNextPull: '#sync-data.loadingSyncData' },
        },
      },
    },
    loadSyncDataFailed: {
      on: { DEACTIVATE_SYNC: 'inactive' },
      after: {
        untilNextPull: [
          { guard: 'hasFailedTooOften', target: 'notifyLoadSyncDataHasFailed' },
          { target: 'loadingSyncData' },
        ],
      },
    },
    notifyLoadSyncDataHasFailed: {
      entry: 'notifyLoadSyncDataHasFailed',
      exit: assign({ failedCount: 0 }),
      on: { RETRY: 'loadingSyncData', DEACTIVATE_SYNC: 'inactive' },
    },
  },
})
