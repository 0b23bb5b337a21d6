import { assign, setup, type PromiseActorLogic } from 'xstate'
import { RESERVATION_TYPE_FLAGS, RULE_TYPES, type RuleType } from '@/core/codes'
import type { ReservationOccurrence } from '@/core/records/reservation'

/** How an action ended: refused by rules or because another one runs, cancelled after a failure. */
export type ActionOutcome = 'done' | 'refused' | 'cancelled'

/** `settle` tells whoever asked how it ended. */
interface ActionRequest {
  reservation: ReservationOccurrence
  settle?: (outcome: ActionOutcome) => void
}

type GatedAction = 'CHECK_IN' | 'EXTEND' | 'ENROL' | 'APPROVE' | 'DELETE'
export type SummaryAction =
  | GatedAction
  | 'ACCEPT'
  | 'DECLINE'
  | 'CHECK_OUT'
  | 'CONFIRM_ATTENDANCE'
  | 'RELEASE'
  | 'UPDATE_SUMMARY'

export type SummaryRequest =
  | ({ type: Exclude<SummaryAction, 'EXTEND'> } & ActionRequest)
  | ({ type: 'EXTEND'; extendMinutes: number } & ActionRequest)

export interface SummaryContext {
  /** The one acted upon; after that, as the server then has it. */
  reservation: ReservationOccurrence | null
  /** The server's summary of it. */
  htmloutput: string
  ruleType: RuleType
  extendMinutes: number
  action?: SummaryAction
  outcome: ActionOutcome
  settle?: (outcome: ActionOutcome) => void
  /** What the server or the network said to the last failure. */
  error?: unknown
}

/** The actions that the server performs, and what it answers to each is not looked at. */
type ServerAction =
  | 'checkIn'
  | 'extend'
  | 'enrol'
  | 'approve'
  | 'delete'
  | 'accept'
  | 'decline'
  | 'checkOut'
  | 'confirmAttendance'
  | 'release'
  | 'createHoliday'

function input({ context: { reservation, extendMinutes } }: { context: SummaryContext }) {
  if (!reservation) throw new Error('There is no reservation to act upon')
  return { reservation, extendMinutes }
}
export type SummaryInput = ReturnType<typeof input>

/** Performs an action, and then reads the reservation again. */
function performing<
  const Source extends ServerAction,
  const Failure extends string,
  const Next extends 'onCloseSlideUp' | 'settle',
>(src: Source, failure: Failure, ...next: Next[]) {
  return {
    invoke: {
      src,
      input,
      onDone: { target: 'reloading', actions: ['noteDone', ...next] },
      onError: { target: failure, actions: 'noteError' },
    },
  } as const
}

const failed = { tags: 'failed', on: { CANCEL: 'idle' } } as const

function failedWithRetry<const Target extends string>(target: Target) {
  return { tags: ['failed', 'retry'], on: { CANCEL: 'idle', RETRY: target } } as const
}

const isAction = (action: GatedAction) => ({ type: 'isAction', params: { action } }) as const

/**
 * Acts on one reservation at a time: asks the administrators' rules where there are any, then the
 * server, and shows what has become of the reservation. Whoever asked is answered on the way back
 * to `idle`, whichever way that is.
 */
export const reservationSummaryMachine = setup({
  types: {
    context: {} as SummaryContext,
    events: {} as
      | SummaryRequest
      | { type: 'RULES_PASSED' | 'RULES_FAILURE' }
      | { type: 'CANCEL' | 'RETRY' | 'CONTINUE' | 'CLEAR_CONTEXT' },
    tags: {} as 'failed' | 'retry',
  },
  // Only the types: the store brings what needs the server and the panels.
  actors: {} as Record<ServerAction, PromiseActorLogic<unknown, SummaryInput>> & {
    reload: PromiseActorLogic<ReservationOccurrence, SummaryInput>
    updateReservationSummary: PromiseActorLogic<string, SummaryInput>
  },
  actions: {
    onCloseSlideUp: () => {},
    onCloseAllSlideUp: () => {},
    refreshAndUpdateReservationDetails: () => {},
    settle: ({ context }) => context.settle?.(context.outcome),
    begin: assign(({ event }) => {
      if (!('reservation' in event)) return {}
      const { type: action, reservation, settle } = event
      const extendMinutes = event.type === 'EXTEND' ? event.extendMinutes : 0
      return { action, reservation, settle, extendMinutes, outcome: 'cancelled' as const }
    }),
    setRuleTypeCheckIn: assign({ ruleType: RULE_TYPES.CHECKIN }),
    setRuleTypeSave: assign({ ruleType: RULE_TYPES.SAVE }),
    setRuleTypeDelete: assign({ ruleType: RULE_TYPES.DELETE }),
    noteDone: assign({ outcome: 'done' }),
    noteRefusal: assign({ outcome: 'refused' }),
    noteError: assign({ error: ({ event }) => ('error' in event ? event.error : undefined) }),
    resetReservation: assign({ reservation: null }),
    clearContext: assign({ reservation: null, htmloutput: '' }),
  },
  guards: {
    isAction: ({ context }, { action }: { action: GatedAction }) => context.action === action,
    isReservationPermanent: ({ event }) =>
      event.type === 'RELEASE' &&
      event.reservation.reservationtype === RESERVATION_TYPE_FLAGS.PERMANENT,
  },
}).createMachine({
  id: 'reservationSummaryMachine',
  context: {
    reservation: null,
    htmloutput: '',
    ruleType: RULE_TYPES.CHECKIN,
    extendMinutes: 0,
    outcome: 'cancelled',
  },
  initial: 'idle',
  // From anywhere: nothing of one person may be left for the next one.
  on: { CLEAR_CONTEXT: { target: '.idle', actions: 'clearContext' } },
  states: {
    idle: {
      entry: 'settle',
      on: {
        CHECK_IN: { target: 'runningRules', actions: ['begin', 'setRuleTypeCheckIn'] },
        EXTEND: { target: 'runningRules', actions: ['begin', 'setRuleTypeSave'] },
        ENROL: { target: 'runningRules', actions: ['begin', 'setRuleTypeSave'] },
        APPROVE: { target: 'runningRules', actions: ['begin', 'setRuleTypeSave'] },
        DELETE: { target: 'runningRules', actions: ['begin', 'setRuleTypeDelete'] },
        ACCEPT: { target: 'accepting', actions: 'begin' },
        DECLINE: { target: 'declining', actions: 'begin' },
        CHECK_OUT: { target: 'checkingOut', actions: 'begin' },
        CONFIRM_ATTENDANCE: { target: 'confirmingAttendance', actions: 'begin' },
        RELEASE: [
          { guard: 'isReservationPermanent', target: 'creatingHoliday', actions: 'begin' },
          { target: 'releasing', actions: 'begin' },
        ],
        UPDATE_SUMMARY: { target: 'reloading', actions: 'begin' },
      },
    },
    runningRules: {
      on: {
        RULES_PASSED: [
          { guard: isAction('CHECK_IN'), target: 'checkingIn' },
          { guard: isAction('EXTEND'), target: 'extending' },
          { guard: isAction('ENROL'), target: 'enrolling' },
          { guard: isAction('APPROVE'), target: 'approving' },
          { guard: isAction('DELETE'), target: 'deleting' },
        ],
        RULES_FAILURE: {
          target: 'idle',
          actions: ['noteRefusal', 'onCloseAllSlideUp', 'resetReservation'],
        },
      },
    },
    checkingIn: performing('checkIn', 'checkingInFail', 'onCloseSlideUp'),
    checkingInFail: failedWithRetry('checkingIn'),
    extending: performing('extend', 'extendingFail', 'onCloseSlideUp'),
    // If only the answer was lost, another try would add the time twice.
    extendingFail: failed,
    enrolling: performing('enrol', 'enrollingFail', 'onCloseSlideUp'),
    enrollingFail: failedWithRetry('enrolling'),
    approving: performing('approve', 'approvingFail'),
    approvingFail: failed,
    accepting: performing('accept', 'acceptingFail', 'settle'),
    acceptingFail: failed,
    declining: performing('decline', 'decliningFail', 'settle'),
    decliningFail: failed,
    checkingOut: performing('checkOut', 'checkingOutFail'),
    checkingOutFail: failed,
    confirmingAttendance: performing('confirmAttendance', 'confirmingAttendanceFail'),
    confirmingAttendanceFail: failed,
    releasing: performing('release', 'releasingFail'),
    releasingFail: failed,
    creatingHoliday: {
      invoke: {
        src: 'createHoliday',
        input,
        onDone: { target: 'idle', actions: 'noteDone' },
        onError: { target: 'creatingHolidayFail', actions: 'noteError' },
      },
    },
    creatingHolidayFail: failed,
    deleting: {
      invoke: {
        src: 'delete',
        input,
        onDone: { target: 'idle', actions: ['noteDone', 'onCloseAllSlideUp', 'resetReservation'] },
        onError: { target: 'deletingFail', actions: 'noteError' },
      },
    },
    deletingFail: failedWithRetry('deleting'),
    reloading: {
      invoke: {
        src: 'reload',
        input,
        onDone: {
          target: 'updatingReservationSummary',
          actions: assign({ reservation: ({ event }) => event.output }),
        },
        onError: { target: 'reloadingFail', actions: ['noteError', 'onCloseAllSlideUp'] },
      },
    },
    reloadingFail: failed,
    updatingReservationSummary: {
      invoke: {
        src: 'updateReservationSummary',
        input,
        onDone: {
          target: 'idle',
          actions: [
            'refreshAndUpdateReservationDetails',
            assign({ htmloutput: ({ event }) => event.output }),
            'noteDone',
          ],
        },
        onError: { target: 'updatingReservationSummaryFail', actions: 'noteError' },
      },
    },
    updatingReservationSummaryFail: {
      tags: 'failed',
      on: {
        CONTINUE: { target: 'idle', actions: ['onCloseAllSlideUp', 'resetReservation'] },
      },
    },
  },
})
