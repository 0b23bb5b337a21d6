import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { createActor, waitFor } from 'xstate'
import { useChart } from '@/core/useChart'
import { onCacheReset } from '@/core/caches/cacheResets'
import { CTA_TYPES, type CtaType } from '@/core/codes'
import { copyRecord } from '@/core/records/recordCopy'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { useUserStore } from '@/people/userStore'
import { useSettingsStore } from '@/organisation/settingsStore'
import { saveFailure } from '@/session/saveFailure'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { useIntlStore } from '@/session/intlStore'
import { useServerClockStore } from '@/session/serverClockStore'
import { tellingIfUndone } from '@/session/undone'
import { useSlideUpNavigatorStore } from '@/ui/panels/slideUpNavigatorStore'
import { useToastStore, type QueuedToast } from '@/ui/toasts/toastStore'
import { isAttendanceValid, type Viewer } from './allowedActions'
import { reservationActions, type ActionChoice, type ActionName } from './reservationActions'
import { actionMachine, type ActionOutcome } from './actionMachine'

/** A reservation's primary action (call to action). */
export interface ReservationCTA {
  type: CtaType
  text: string
  /** Undefined for the view, attendance and close types, which the caller handles. */
  fn?: () => Promise<ActionOutcome | 'left'>
}

/** Text key of the failure message for actions without their own. */
const FAILED = 'mobile.reservation.error'

/** In order of priority: the first allowed one becomes the primary action. */
const callsToAction: [type: CtaType, action: ActionName][] = [
  [CTA_TYPES.ENROL, 'enrol'],
  [CTA_TYPES.ACCEPT, 'accept'],
  [CTA_TYPES.CHECK_IN, 'checkIn'],
  [CTA_TYPES.CONFIRM_ATTENDANCE, 'confirmAttendance'],
  [CTA_TYPES.EDIT, 'edit'],
  [CTA_TYPES.JOIN_ONLINE_MEETING, 'joinOnlineMeeting'],
]

/** Acts on reservations, and knows what a person may do with each of them. */
export const useReservationSummaryStore = defineStore('reservation-summary', () => {
  const statechart = createActor(actionMachine)
  const state = useChart(statechart)
  statechart.start()

  const request = computed(() => state.value.context.request)
  const hasFailed = computed(() => state.value.matches('failed'))
  const failure = computed(() =>
    saveFailure(state.value.context.error, request.value?.action.failed ?? FAILED),
  )

  /** Each action waits for the one before. */
  let turn: Promise<unknown> = Promise.resolve()
  /** Replaced at each logout, which cancels the previous user's queued actions. */
  let session = Symbol()
  const changes = ref(0)
  /** The last success toast; dismissed when the next action begins. */
  let told: QueuedToast | undefined

  /** Rejects only for actions with `leads`; other failures are shown in a dialog. */
  async function act(
    name: ActionName,
    reservation: ReservationOccurrence,
    choice: ActionChoice = reservationActions[name].choices?.(reservation)[0] ?? {},
  ): Promise<ActionOutcome | 'left'> {
    const action = reservationActions[name]
    if (action.leads) {
      // The previous toast would delay this action's message.
      useToastStore().dismiss(told)
      // Not queued: browsers block a window that isn't opened right after the click.
      await action.perform(reservation, choice)
      if (action.done) tell(action.done)
      return 'left'
    }
    const mine = session
    const page = location.hash
    // Copy it: lists keep updating, and a retry must start from what the user saw.
    const seen = copyRecord(reservation)
    const outcome = turn.then(async (): Promise<ActionOutcome> => {
      // On another page, nobody would know which reservation the question is about.
      const isLeft = mine !== session || (action.question && page !== location.hash)
      if (isLeft) return 'cancelled'
      useToastStore().dismiss(told)
      statechart.send({ type: 'ACT', action, reservation: seen, choice })
      const { context } = await waitFor(statechart, (next) => next.matches('idle'))
      return context.outcome
    })
    turn = outcome
    // No message for a move that the session's end cuts off: the scheduler offers a retry.
    const end = await tellingIfUndone(
      name === 'move' ? null : (action.failed ?? FAILED),
      () => outcome,
    )
    // After a failure, too: maybe only the answer was lost.
    if (end !== 'refused' && name !== 'delete') changes.value++
    // Close the panels when the rules stopped the action or the reservation is deleted.
    if (end === 'refused' || (end === 'done' && name === 'delete'))
      useSlideUpNavigatorStore().popAll()
    if (end === 'done' && action.done) tell(action.done)
    return end
  }

  function tell(text: string) {
    const toast = useToastStore()
    toast.dismiss(told)
    toast.addSuccess(useIntlStore().t(text))
    told = toast.toastsList.at(-1)
  }

  const viewer = computed((): Viewer => {
    const { userid, isScheduler, groupids } = useAuthkitStore()
    const { clientSettings, approvalServices } = useSettingsStore()
    return {
      now: useServerClockStore().utcnow,
      userid,
      isScheduler,
      delegateFor: useUserStore().targetUser.delegateFor ?? [],
      attendeesCheckIn: isOn(clientSettings.allowattendeestocheckin),
      attendeesCheckOut: isOn(clientSettings.allowattendeestocheckout),
      approvalServices: approvalServices.map(({ id }) => id),
      isApprover: approvalServices.some(({ groups }) =>
        groups?.some((id) => groupids.includes(id)),
      ),
    }
  })

  /** An action's buttons, one per choice (usually one); empty if it isn't allowed now. */
  function waysTo(name: ActionName, reservation: ReservationOccurrence) {
    const { icon, text, isAllowed, choices } = reservationActions[name]
    if (!reservation.id || !isAllowed(reservation, viewer.value)) return []
    return (choices?.(reservation) ?? [{}]).map((choice) => ({
      name,
      icon,
      text: useIntlStore().t(text, { ...choice }),
      run: () => act(name, reservation, choice),
    }))
  }

  function options(reservation: ReservationOccurrence) {
    const names = Object.keys(reservationActions) as ActionName[]
    return names.flatMap((name) => waysTo(name, reservation))
  }

  function findCTA(
    reservation: ReservationOccurrence,
    among: typeof callsToAction,
  ): ReservationCTA | undefined {
    for (const [type, action] of among) {
      const [way] = waysTo(action, reservation)
      if (way) return { type, text: way.text, fn: way.run }
    }
    return undefined
  }

  function reservationMainCTA(reservation: ReservationOccurrence): ReservationCTA {
    const { t } = useIntlStore()
    const cta = findCTA(reservation, callsToAction)
    if (cta) return cta
    return isAttendanceValid(reservation, viewer.value)
      ? { type: CTA_TYPES.ATTENDANCE, text: t('mobile.attendance') }
      : { type: CTA_TYPES.CLOSE, text: t('common.close') }
  }

  /** The primary action on a card. Skips Enrol, since cards list the user's own reservations. */
  function cardInlineCTA(reservation: ReservationOccurrence): ReservationCTA {
    const cta = findCTA(reservation, callsToAction.slice(1))
    return cta ?? { type: CTA_TYPES.VIEW, text: useIntlStore().t('common.view') }
  }

  function resetCache() {
    session = Symbol()
    statechart.send({ type: 'CLEAR_CONTEXT' })
  }
  onCacheReset('reservation-summary', resetCache)

  const acting = (name: ActionName) => (reservation: ReservationOccurrence) =>
    act(name, reservation)

  return {
    /** The running action, or the last one. */
    request,
    /** How that action ended. */
    outcome: computed(() => state.value.context.outcome),
    /** Its record with the rules' changes, if rules were run. */
    judged: computed(() => state.value.context.judged),
    /** Counts actions that may have changed a reservation (not deletions); watch it to reload. */
    changes: computed(() => changes.value),
    isLoadingState: computed(
      () => !(['idle', 'asking', 'failed'] as const).some((name) => state.value.matches(name)),
    ),
    /** Text key of the question to answer before the action begins. */
    question: computed(() =>
      state.value.matches('asking') ? request.value?.action.question : undefined,
    ),
    isRunningRules: computed(() => state.value.matches('runningRules')),
    /** The props for `RuleRunner`, while the action waits for the rules. */
    toJudge: computed(() => {
      const { judged } = state.value.context
      const ruleTypes = request.value?.action.rules
      const isWaiting = state.value.matches('runningRules')
      return isWaiting && judged && ruleTypes ? { reservation: judged, ruleTypes } : undefined
    }),
    showErrorModal: hasFailed,
    errorModalTitle: computed(() => failure.value.title),
    errorModalMessage: computed(() => (hasFailed.value ? failure.value.message : '')),
    errorModalEnableRetry: computed(() => state.value.can({ type: 'RETRY' })),

    act,
    checkIn: acting('checkIn'),
    checkOut: acting('checkOut'),
    extend: (reservation: ReservationOccurrence, minutes: number) =>
      act('extend', reservation, { minutes }),
    enrol: acting('enrol'),
    delete: acting('delete'),
    approve: acting('approve'),
    accept: acting('accept'),
    decline: acting('decline'),
    confirmAttendance: acting('confirmAttendance'),
    release: acting('release'),
    edit: acting('edit'),
    editSeries: acting('editSeries'),
    joinOnlineMeeting: (reservation: ReservationOccurrence, url?: string) =>
      act('joinOnlineMeeting', reservation, url ? { url } : undefined),

    confirm: () => statechart.send({ type: 'CONFIRM' }),
    rulesSuccess: () => statechart.send({ type: 'RULES_PASSED' }),
    rulesFail: () => statechart.send({ type: 'RULES_FAILURE' }),
    retry: () => statechart.send({ type: 'RETRY' }),
    cancel: () => statechart.send({ type: 'CANCEL' }),

    waysTo,
    options,
    reservationMainCTA,
    cardInlineCTA,
    resetCache,
  }
})

/** Settings come as numbers or numeric strings. */
function isOn(setting?: number | string) {
  return !!Number.parseInt(String(setting))
}
