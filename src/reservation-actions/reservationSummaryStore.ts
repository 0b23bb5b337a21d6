import { defineStore } from 'pinia'
import { computed, onScopeDispose, shallowRef } from 'vue'
import { createActor, fromPromise } from 'xstate'
import { useApiStore } from '@/core/apiStore'
import { onCacheReset } from '@/core/caches/cacheResets'
import { addDays, startOfDay } from '@/core/dates/calendar'
import { CTA_TYPES, MIN_DATE, type CtaType } from '@/core/codes'
import { localAsUtc, toServerIsoString, toZoneWallClock } from '@/core/dates/dates'
import type { OccurrenceKey } from '@/core/endpoints/reservationEndpoints'
import { useInternalApiStore } from '@/core/internalApiStore'
import { isWebAddress } from '@/core/text/isWebAddress'
import { go } from '@/core/navigation'
import { RESERVATION_OPTIONS_SLIDE_UP } from './optionsPanelName'
import type { ReservationOccurrence } from '@/core/records/reservation'
import { buildSave6RequestWithTimezone } from '@/core/records/saveRequest'
import type { ServerError } from '@/core/server/transport'
import { useUserStore } from '@/people/userStore'
import { useSettingsStore } from '@/profile/settingsStore'
import { useAuthkitStore } from '@/session/authkitStore'
import { failureMessage } from '@/session/failureMessage'
import { useIntlStore } from '@/session/intlStore'
import { useSlideUpNavigatorStore } from '@/ui/panels/slideUpNavigatorStore'
import { useToastStore, type QueuedToast } from '@/ui/toasts/toastStore'
import {
  allowedActions,
  isAttendanceValid,
  isDelegateOf,
  isExtendValid,
  isPermanent,
  onlineMeetings,
  type ActionTest,
  type ReservationActionFlags,
  type Viewer,
} from './allowedActions'
import { isTargetUserIsAttendee } from '@/reservations/attendeeRoles'
import { useAgendaStore } from '@/reservations/agendaStore'
import { onlyLocation } from '@/reservations/onlyLocation'
import {
  reservationSummaryMachine,
  type ActionOutcome,
  type SummaryAction,
  type SummaryInput,
  type SummaryRequest,
} from './reservationSummaryMachine'

/** The one action that stands out on a reservation. */
export interface ReservationCTA {
  type: CtaType
  text: string
  /** None when there is only something to look at. */
  fn?: (reservation: ReservationOccurrence) => Promise<unknown> | void
  /** The page shows old data afterwards. */
  reload?: boolean
}

const errorTitles = [
  ['checkingInFail', 'mobile.check-in-fail'],
  ['deletingFail', 'mobile.reservation.deleting-fail'],
  ['reloadingFail', 'mobile.reload-reservation-data-fail'],
  ['updatingReservationSummaryFail', 'mobile.load-summary-fail'],
] as const

/** What people are told when an action is done; for others the screen changes by itself. */
const doneTexts: Partial<Record<SummaryAction, string>> = {
  CHECK_IN: 'mobile.action-done.check-in',
  CHECK_OUT: 'mobile.action-done.check-out',
  EXTEND: 'mobile.action-done.extend',
  ENROL: 'mobile.action-done.enrol',
  APPROVE: 'mobile.action-done.approve',
  ACCEPT: 'mobile.action-done.accept',
  DECLINE: 'mobile.action-done.decline',
  CONFIRM_ATTENDANCE: 'mobile.action-done.confirm-attendance',
  RELEASE: 'mobile.action-done.release',
  DELETE: 'mobile.action-done.delete',
}

/** Acts on reservations, and knows what a person may do with each of them. */
export const useReservationSummaryStore = defineStore('reservation-summary', () => {
  const statechart = createActor(
    reservationSummaryMachine.provide({
      actors: {
        checkIn: onOccurrence((key) =>
          useApiStore().checkInReservation({ ...key, latitude: 0, longitude: 0, moveStart: false }),
        ),
        approve: onOccurrence((key) => useApiStore().approveReservation(key)),
        delete: onOccurrence((key) => useApiStore().deleteReservation(key)),
        accept: onOccurrence((key) => useApiStore().acceptInvitation(key)),
        decline: onOccurrence((key) => useApiStore().declineInvitation(key)),
        checkOut: onOccurrence((key) => useApiStore().endNowReservation(key)),
        release: onOccurrence((key) => useApiStore().releaseReservation(key)),
        confirmAttendance: onOccurrence(({ reservationId }) =>
          useApiStore().confirmAttendanceInReservation({ reservationId }),
        ),
        enrol: fromPromise(({ input }) => enrolUser(input.reservation)),
        extend: fromPromise(({ input }) => saveLaterEnd(input.reservation, input.extendMinutes)),
        createHoliday: fromPromise(({ input: { reservation } }) =>
          useApiStore().createHoliday({
            startDate: reservation.startdate,
            endDate: addDays(startOfDay(reservation.startdate), 1),
            userid: reservation.attendees[0]?.userid ?? 0,
            locationid: reservation.locations[0] ?? 0,
          }),
        ),
        reload: fromPromise(({ input }) => load(input.reservation)),
        updateReservationSummary: onOccurrence(async (key) => {
          const { metaData } = await useApiStore().getReservationSummary(key)
          return metaData?.htmloutput || Promise.reject()
        }),
      },
      actions: {
        onCloseSlideUp: () => {
          const panels = useSlideUpNavigatorStore()
          if (panels.topSlideUp === RESERVATION_OPTIONS_SLIDE_UP) panels.pop()
        },
        onCloseAllSlideUp: () => useSlideUpNavigatorStore().popAll(),
        refreshAndUpdateReservationDetails: ({ context }) =>
          refreshAndUpdateReservationDetails(context.reservation),
      },
    }),
  )
  const state = shallowRef(statechart.getSnapshot())
  statechart.subscribe((next) => (state.value = next))
  statechart.start()
  onScopeDispose(() => statechart.stop())

  const ctx = computed(() => state.value.context)
  const hasFailed = computed(() => state.value.hasTag('failed'))
  const isUpdatingReservationSummaryFail = computed(() =>
    state.value.matches('updatingReservationSummaryFail'),
  )
  const errorModalTitle = computed(() => {
    const key = errorTitles.find(([failure]) => state.value.matches(failure))?.[1]
    return useIntlStore().t(key ?? 'mobile.reservation.error')
  })

  /** Not told any longer once the next action begins. */
  let told: QueuedToast | undefined

  async function act(request: SummaryRequest): Promise<ActionOutcome> {
    const text = doneTexts[request.type]
    if (!state.value.matches('idle')) {
      if (text) tell('mobile.action-busy')
      return 'refused'
    }
    useToastStore().dismiss(told)
    const outcome = await new Promise<ActionOutcome>((settle) =>
      statechart.send({ ...request, settle }),
    )
    if (text && outcome === 'done') tell(text)
    return outcome
  }

  function tell(text: string) {
    const toast = useToastStore()
    toast.addMessage(useIntlStore().t(text))
    told = toast.toastsList.at(-1)
  }

  const acting = (type: Exclude<SummaryAction, 'EXTEND'>) => (reservation: ReservationOccurrence) =>
    act({ type, reservation })
  const checkIn = acting('CHECK_IN')
  const accept = acting('ACCEPT')
  const enrol = acting('ENROL')
  const confirmAttendance = acting('CONFIRM_ATTENDANCE')

  async function enrolUser(reservation: ReservationOccurrence) {
    const { id, attendees, locations } = reservation
    const occurrencedate = ownOccurrenceDate(reservation)
    const { userid } = useAuthkitStore()
    if (isTargetUserIsAttendee(attendees, userid)) return
    await useInternalApiStore().enrol({
      occurrencedate: occurrencedate ? toServerIsoString(occurrencedate) : MIN_DATE,
      reservationid: id,
      locationid: onlyLocation(locations),
    })
  }

  async function saveLaterEnd(reservation: ReservationOccurrence, minutes: number) {
    // Read again: lists show it by the device's clock, and colleagues may have changed the rest.
    const current = await load(reservation)
    const end = localAsUtc(current.enddate) + minutes * 60_000
    const request = buildSave6RequestWithTimezone(current)
    await useApiStore().saveReservation({ ...request, endDate: `/Date(${end})/` })
  }

  async function load(reservation: ReservationOccurrence, isSeries = false) {
    const { id, occurrencedate, utcoccurrencedate } = reservation
    // The read goes by the device's clock, which is what the local fields of an instant show.
    const date = utcoccurrencedate ?? occurrencedate
    const occurrence = await useApiStore().loadReservationOccurrence({
      reservationid: id,
      occurrencedate: date && !isSeries ? toServerIsoString(date) : MIN_DATE,
    })
    const gone: ServerError = { message: useIntlStore().t('mobile.reservation.gone') }
    return occurrence ?? Promise.reject(gone)
  }

  async function edit(reservation: ReservationOccurrence, isSeries = false) {
    const data = { reservation: await load(reservation, isSeries) }
    await go({ name: 'authenticated.reservation-form' }, { data })
  }

  function joinOnlineMeeting(
    reservation: ReservationOccurrence,
    url = onlineMeetings(reservation)[0]?.url,
  ) {
    if (url && isWebAddress(url)) window.open(url, '_blank', 'noopener')
  }

  const viewer = computed((): Viewer => {
    const { userid, isScheduler, groupids } = useAuthkitStore()
    const { clientSettings, approvalServices } = useSettingsStore()
    return {
      now: useAgendaStore().utcnow,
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

  /** For a reservation that isn't saved, all but a copy is out of the question. */
  const tests = mapTests(
    (name) => (reservation?: ReservationOccurrence | null) =>
      reservation?.id ? allowedActions[name](reservation, viewer.value) : name === 'isCopyValid',
  )

  function slideUpOptionsValidation(reservation?: ReservationOccurrence | null) {
    return mapTests((name) => tests[name](reservation))
  }

  /** The reservation that pages show in detail. */
  const detailed = shallowRef<ReservationOccurrence | null>(null)
  const reservationOptionsValidation = computed((): Partial<ReservationActionFlags> =>
    detailed.value ? slideUpOptionsValidation(detailed.value) : {},
  )

  function refreshAndUpdateReservationDetails(reservation: ReservationOccurrence | null) {
    detailed.value = reservation
  }

  function reservationMainCTA(reservation: ReservationOccurrence): ReservationCTA {
    const { t } = useIntlStore()
    if (tests.isEnrollValid(reservation))
      return { type: CTA_TYPES.ENROL, text: t('common.enrol'), fn: enrol, reload: false }
    const cta = commonCTA(reservation)
    if (cta) return { ...cta, reload: cta.type === CTA_TYPES.JOIN_ONLINE_MEETING }
    if (isAttendanceValid(reservation, viewer.value))
      return { type: CTA_TYPES.ATTENDANCE, text: t('mobile.attendance'), reload: false }
    return { type: CTA_TYPES.CLOSE, text: t('common.close'), reload: true }
  }

  function cardInlineCTA(reservation: ReservationOccurrence): ReservationCTA {
    const cta = commonCTA(reservation)
    if (cta) return { ...cta, reload: cta.type !== CTA_TYPES.EDIT }
    return { type: CTA_TYPES.VIEW, text: useIntlStore().t('common.view') }
  }

  function commonCTA(reservation: ReservationOccurrence): ReservationCTA | undefined {
    const { t } = useIntlStore()
    if (tests.isAcceptValid(reservation))
      return { type: CTA_TYPES.ACCEPT, text: t('common.accept'), fn: accept }
    if (tests.isCheckInValid(reservation))
      return { type: CTA_TYPES.CHECK_IN, text: t('common.checkin'), fn: checkIn }
    if (tests.isConfirmAttendanceValid(reservation)) {
      const text = t('mobile.confirmattendance')
      return { type: CTA_TYPES.CONFIRM_ATTENDANCE, text, fn: confirmAttendance }
    }
    if (tests.isEditValid(reservation))
      return { type: CTA_TYPES.EDIT, text: t('common.edit'), fn: (given) => edit(given) }
    if (!tests.isJoinOnlineMeetingValid(reservation)) return undefined
    const serviceTitle = onlineMeetings(reservation)[0]?.title
    const text = t('mobile.cta-texts.meet-on', { serviceTitle })
    return { type: CTA_TYPES.JOIN_ONLINE_MEETING, text, fn: (given) => joinOnlineMeeting(given) }
  }

  function resetCache() {
    statechart.send({ type: 'CLEAR_CONTEXT' })
    detailed.value = null
  }
  onCacheReset('reservation-summary', resetCache)

  return {
    state: computed(() => state.value),
    statechart,
    ctx,
    reservation: computed(() => ctx.value.reservation),
    htmloutput: computed(() => ctx.value.htmloutput),
    /** Something is under way, the reading afterwards included. */
    isLoadingState: computed(() => !hasFailed.value && !state.value.matches('idle')),
    isRunningRules: computed(() => state.value.matches('runningRules')),
    isUpdatingReservationSummaryFail,
    showErrorModal: hasFailed,
    errorModalTitle,
    errorModalMessage: computed(() => (hasFailed.value ? failureMessage(ctx.value.error) : '')),
    errorModalEnableRetry: computed(() => state.value.hasTag('retry')),

    checkIn,
    extend: (reservation: ReservationOccurrence, extendMinutes: number) =>
      act({ type: 'EXTEND', reservation, extendMinutes }),
    enrol,
    delete: acting('DELETE'),
    approve: acting('APPROVE'),
    accept,
    decline: acting('DECLINE'),
    checkOut: acting('CHECK_OUT'),
    confirmAttendance,
    release: acting('RELEASE'),
    initUpdateReservationSummary: acting('UPDATE_SUMMARY'),
    edit: (reservation: ReservationOccurrence) => edit(reservation),
    editSeries: (reservation: ReservationOccurrence) => edit(reservation, true),
    joinOnlineMeeting,
    rulesSuccess: () => statechart.send({ type: 'RULES_PASSED' }),
    rulesFail: () => statechart.send({ type: 'RULES_FAILURE' }),

    reservationOptionsValidation,
    refreshAndUpdateReservationDetails,
    slideUpOptionsValidation,
    reservationMainCTA,
    cardInlineCTA,
    ...tests,
    isAttendanceValid: (reservation: ReservationOccurrence) =>
      isAttendanceValid(reservation, viewer.value),
    isExtendValid: (reservation: ReservationOccurrence) => isExtendValid(reservation, viewer.value),
    isTargetUserDelegate: (reservation: ReservationOccurrence) =>
      isDelegateOf(reservation, viewer.value.delegateFor),
    isPermanentReservation: isPermanent,
    resetCache,
  }
})

/** Asks the server about one occurrence. */
function onOccurrence<Answer>(ask: (key: OccurrenceKey) => Promise<Answer>) {
  return fromPromise<Answer, SummaryInput>(({ input }) => {
    const { reservation } = input
    return ask({ reservationId: reservation.id, occurrenceDate: ownOccurrenceDate(reservation) })
  })
}

/**
 * By the clocks of the reservation's zone. Lists show the device's, by which the server could take
 * the next day of a series for this one.
 */
function ownOccurrenceDate({ occurrencedate, utcoccurrencedate, timezone }: ReservationOccurrence) {
  const zone = useSettingsStore().tz_map[timezone ?? '']
  const isSeries = !occurrencedate || toServerIsoString(occurrencedate) === MIN_DATE
  return isSeries || !utcoccurrencedate || !zone
    ? occurrencedate
    : toZoneWallClock(utcoccurrencedate, zone)
}

function mapTests<Result>(map: (name: ActionTest) => Result) {
  const names = Object.keys(allowedActions) as ActionTest[]
  return Object.fromEntries(names.map((name) => [name, map(name)])) as Record<ActionTest, Result>
}

/** Settings come as numbers or their digits. */
function isOn(setting?: number | string) {
  return !!Number.parseInt(String(setting))
}
