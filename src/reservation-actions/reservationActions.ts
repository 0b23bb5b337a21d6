import { addMinutes } from 'date-fns'
import { MIN_DATE, RESERVATION_TYPE_FLAGS, RULE_TYPES, type RuleType } from '@/core/codes'
import { addDays, startOfDay } from '@/core/dates/calendar'
import { localAsUtc, toServerIsoString } from '@/core/dates/dates'
import {
  acceptInvitation,
  approveReservation,
  checkInReservation,
  confirmAttendanceInReservation,
  createHoliday,
  declineInvitation,
  deleteReservation,
  endNowReservation,
  enrol as sendEnrolment,
  releaseReservation,
  saveReservation,
} from '@/core/endpoints/reservationChanges'
import { fetchCode } from '@/core/fetchCode'
import { currentRouteName, go, noteWish } from '@/core/navigation'
import type { Attendee } from '@/core/records/people/attendee'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { buildSave6RequestWithTimezone } from '@/core/records/reservations/saveRequest'
import { isAnswerLost, NoAnswerError, UnknownOutcomeError } from '@/core/server/transport'
import { isEqual } from '@/core/text/isEqual'
import { isWebAddress } from '@/core/text/isWebAddress'
import { useSettingsStore } from '@/organisation/settingsStore'
import { isTargetUserIsAttendee } from '@/reservations/attendees/attendeeRoles'
import { useClipboardStore } from '@/reservations/clipboardStore'
import { onlyLocation } from '@/reservations/onlyLocation'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { useSlideUpNavigatorStore } from '@/ui/panels/slideUpNavigatorStore'
import { allowedActions, isExtendValid, onlineMeetings, type Viewer } from './allowedActions'
import { findOccurrence, loadOccurrence, occurrenceAddress } from './loadOccurrence'
import { occurrenceKey } from './occurrenceKey'
import type { Reschedule } from './rescheduled'
import {
  ATTENDEES_SLIDE_UP,
  LOCATIONS_SLIDE_UP,
  RESERVATION_OPTIONS_SLIDE_UP,
  SUMMARY_SLIDE_UP,
  useReservationPanelsStore,
} from './reservationPanelsStore'

const SUMMARY_PAGE = 'authenticated.reservation-summary'

/** How exactly to do it; its text says that, too. */
export interface ActionChoice {
  minutes?: number
  serviceTitle?: string
  url?: string
  /** Other times or another place. */
  change?: Reschedule
}

export interface ReservationAction {
  icon: string
  text: string
  isAllowed: (reservation: ReservationOccurrence, viewer: Viewer) => boolean
  /** One each when there are several ways to do it. */
  choices?: (reservation: ReservationOccurrence) => ActionChoice[]
  perform: (reservation: ReservationOccurrence, choice: ActionChoice) => Promise<unknown> | void
  /** It leads to another page, panel or window and leaves the reservation as it is. */
  leads?: boolean
  /** The administrators' rules to ask before. */
  rules?: readonly RuleType[]
  /** Done twice it does no harm, so that it can be tried again after a failure. */
  mayRetry?: boolean
  /** What people are told when it is done, and when not. */
  done?: string
  failed?: string
}

const table = {
  checkIn: {
    icon: 'check-circle-outline',
    text: 'common.checkin',
    isAllowed: allowedActions.isCheckInValid,
    perform: (reservation) =>
      unlessDone(
        reservation,
        checkInReservation({
          ...occurrenceKey(reservation),
          latitude: 0,
          longitude: 0,
          moveStart: false,
        }),
        (now) => !!now?.checkedinby,
      ),
    rules: [RULE_TYPES.CHECKIN],
    mayRetry: true,
    done: 'mobile.action-done.check-in',
    failed: 'mobile.check-in-fail',
  },
  checkOut: {
    icon: 'location-exit',
    text: 'common.checkout',
    isAllowed: allowedActions.isCheckOutValid,
    perform: (reservation) =>
      unlessDone(
        reservation,
        endNowReservation(occurrenceKey(reservation)),
        (now) => !!now?.terminated,
      ),
    mayRetry: true,
    done: 'mobile.action-done.check-out',
  },
  extend: {
    icon: 'clock-outline',
    text: 'mobile.reservation.extend',
    isAllowed: isExtendValid,
    choices() {
      const { timeIntervalResolution } = useSettingsStore()
      return [{ minutes: timeIntervalResolution }, { minutes: 2 * timeIntervalResolution }]
    },
    perform: extend,
    rules: [RULE_TYPES.SAVE],
    mayRetry: true,
    done: 'mobile.action-done.extend',
  },
  move: {
    icon: 'pencil',
    text: 'common.edit',
    isAllowed: allowedActions.isEditValid,
    // Only a drag or a paste says where to, no button.
    choices: () => [],
    perform: async (reservation, { change = {} }) => {
      const { moveReservation } = await fetchCode(() => import('./moveReservation'))
      await moveReservation(reservation, change)
    },
    rules: [RULE_TYPES.SAVE, RULE_TYPES.INLINE],
    mayRetry: true,
  },
  open: {
    icon: 'arrow-expand',
    text: 'common.open',
    // The page shows all there is.
    isAllowed: () => currentRouteName() !== SUMMARY_PAGE,
    perform: openSummary,
    leads: true,
  },
  edit: {
    icon: 'pencil',
    text: 'common.edit',
    isAllowed: allowedActions.isEditValid,
    perform: (reservation) => edit(reservation),
    leads: true,
  },
  editSeries: {
    icon: 'repeat',
    text: 'common.series',
    isAllowed: allowedActions.canShowEditSeriesButton,
    perform: (reservation) => edit(reservation, true),
    leads: true,
  },
  copy: {
    icon: 'content-copy',
    text: 'common.copy',
    isAllowed: allowedActions.isCopyValid,
    perform: copy,
    leads: true,
    done: 'mobile.action-done.copy',
  },
  locationInfo: {
    icon: 'map-marker-question-outline',
    text: 'mobile.locationinfo',
    isAllowed: allowedActions.isLocationInfoValid,
    perform: (reservation) => useReservationPanelsStore().open(LOCATIONS_SLIDE_UP, reservation),
    leads: true,
  },
  attendeeInfo: {
    icon: 'account-question-outline',
    text: 'mobile.attendeeinfo',
    isAllowed: allowedActions.isAttendeeInfoValid,
    perform: (reservation) => useReservationPanelsStore().open(ATTENDEES_SLIDE_UP, reservation),
    leads: true,
  },
  accept: {
    icon: 'thumb-up-outline',
    text: 'common.accept',
    isAllowed: allowedActions.isAcceptValid,
    perform: (reservation) =>
      unlessDone(reservation, acceptInvitation(occurrenceKey(reservation)), (now) =>
        isAnswered(now, ({ hasAccepted }) => hasAccepted),
      ),
    mayRetry: true,
    done: 'mobile.action-done.accept',
  },
  decline: {
    icon: 'thumb-down-outline',
    text: 'common.decline',
    isAllowed: allowedActions.isDeclineValid,
    perform: (reservation) =>
      unlessDone(reservation, declineInvitation(occurrenceKey(reservation)), (now) =>
        isAnswered(now, ({ hasDeclined }) => hasDeclined),
      ),
    mayRetry: true,
    done: 'mobile.action-done.decline',
  },
  enrol: {
    icon: 'account-plus-outline',
    text: 'common.enrol',
    isAllowed: allowedActions.isEnrollValid,
    perform: enrol,
    rules: [RULE_TYPES.SAVE],
    mayRetry: true,
    done: 'mobile.action-done.enrol',
  },
  confirmAttendance: {
    icon: 'account-check-outline',
    text: 'mobile.confirmattendance',
    isAllowed: allowedActions.isConfirmAttendanceValid,
    perform: (reservation) =>
      unlessDone(reservation, confirmAttendanceInReservation(occurrenceKey(reservation)), (now) =>
        isAnswered(now, ({ hasConfirmed }) => hasConfirmed),
      ),
    mayRetry: true,
    done: 'mobile.action-done.confirm-attendance',
  },
  joinOnlineMeeting: {
    icon: 'upload-network-outline',
    text: 'mobile.cta-texts.meet-on',
    isAllowed: allowedActions.isJoinOnlineMeetingValid,
    choices: (reservation) =>
      onlineMeetings(reservation).map(({ title, url }) => ({ serviceTitle: title, url })),
    perform(_, { url }) {
      if (url && isWebAddress(url)) window.open(url, '_blank', 'noopener')
    },
    leads: true,
  },
  release: {
    icon: 'undo-variant',
    text: 'mobile.reservation.release',
    isAllowed: (reservation, viewer) =>
      reservation.locations.length > 0 &&
      !reservation.terminated &&
      allowedActions.isReleaseValid(reservation, viewer),
    perform: (reservation) =>
      unlessDone(reservation, release(reservation), (now) => !now || now.terminated),
    done: 'mobile.action-done.release',
  },
  delete: {
    icon: 'trash-can-outline',
    text: 'common.delete',
    isAllowed: allowedActions.isDeleteValid,
    perform: (reservation) =>
      unlessDone(reservation, deleteReservation(occurrenceKey(reservation)), (now) => !now),
    rules: [RULE_TYPES.DELETE],
    mayRetry: true,
    done: 'mobile.action-done.delete',
    failed: 'mobile.reservation.deleting-fail',
  },
  approve: {
    icon: 'thumb-up-outline',
    text: 'outlookui.reservation.approve-btn',
    isAllowed: allowedActions.isApproveValid,
    perform: (reservation) =>
      unlessDone(
        reservation,
        approveReservation(occurrenceKey(reservation)),
        (now) => !!now?.approved,
      ),
    rules: [RULE_TYPES.SAVE],
    mayRetry: true,
    done: 'mobile.action-done.approve',
  },
} satisfies Record<string, ReservationAction>

export type ActionName = keyof typeof table

/** All that can be done with a reservation, whoever offers it, in the order of its options. */
export const reservationActions: Readonly<Record<ActionName, ReservationAction>> = table

/**
 * Maybe only the answer to a change was lost, or that of the try before: then it is done, whatever
 * the failure says. An empty answer says neither.
 */
async function unlessDone<Answer>(
  reservation: ReservationOccurrence,
  change: Promise<Answer>,
  isDone: (now: ReservationOccurrence | null) => boolean,
) {
  try {
    const answer = await change
    if (!answer) throw new NoAnswerError(200)
    return answer
  } catch (error) {
    const now = await findOccurrence(reservation).catch(() => undefined)
    if (now === undefined && isAnswerLost(error)) throw new UnknownOutcomeError()
    if (now === undefined || !isDone(now)) throw error
    return undefined
  }
}

/** By the signed-in person. */
function isAnswered(now: ReservationOccurrence | null, fits: (own: Attendee) => boolean) {
  const { userid } = useAuthkitStore()
  return !!now?.attendees.some((attendee) => isEqual(attendee.userid, userid) && fits(attendee))
}

/** Counts from the end that the person saw, so that another try doesn't add the time twice. */
async function extend(reservation: ReservationOccurrence, { minutes = 0 }: ActionChoice) {
  const wanted = addMinutes(endOf(reservation), minutes)
  // Read again: lists show it by the device's clock, and colleagues may have changed the rest.
  const current = await loadOccurrence(reservation)
  const missing = wanted.getTime() - endOf(current).getTime()
  if (missing <= 0) return
  const end = localAsUtc(current.enddate) + missing
  const request = buildSave6RequestWithTimezone(current)
  const saving = saveReservation({ ...request, endDate: `/Date(${end})/` })
  await unlessDone(reservation, saving, (now) => !!now && endOf(now) >= wanted)
}

function endOf({ utcenddate, enddate }: ReservationOccurrence): Date {
  return utcenddate ?? enddate
}

async function enrol(reservation: ReservationOccurrence) {
  const { id, attendees, locations } = reservation
  const { userid } = useAuthkitStore()
  if (isTargetUserIsAttendee(attendees, userid)) return undefined
  const { occurrenceDate } = occurrenceKey(reservation)
  const enrolment = sendEnrolment({
    occurrencedate: occurrenceDate ? toServerIsoString(occurrenceDate) : MIN_DATE,
    reservationid: id,
    locationid: onlyLocation(locations),
  })
  return unlessDone(
    reservation,
    enrolment,
    (now) => !!now && isTargetUserIsAttendee(now.attendees, userid),
  )
}

/** A permanent place is only given back for the day, which its reservation may not tell. */
async function release(reservation: ReservationOccurrence) {
  const { reservationtype, startdate, attendees, locations } = reservation
  if (reservationtype !== RESERVATION_TYPE_FLAGS.PERMANENT)
    return releaseReservation(occurrenceKey(reservation))
  const answer = await createHoliday({
    startDate: startdate,
    endDate: addDays(startOfDay(startdate), 1),
    userid: attendees[0]?.userid ?? 0,
    locationid: locations[0] ?? 0,
  })
  return answer ?? {}
}

/** Where the next booking finds it. */
function copy(reservation: ReservationOccurrence) {
  useClipboardStore().copy(reservation)
}

/** In a panel over the page, and from there in a page of its own. */
function openSummary(reservation: ReservationOccurrence) {
  const navigator = useSlideUpNavigatorStore()
  if (navigator.isAlreadyOnStack(SUMMARY_SLIDE_UP))
    return go({ name: SUMMARY_PAGE, params: occurrenceAddress(reservation) })
  navigator.remove(RESERVATION_OPTIONS_SLIDE_UP)
  return useReservationPanelsStore().open(SUMMARY_SLIDE_UP, reservation)
}

async function edit(listed: ReservationOccurrence, isSeries = false) {
  const isStillWanted = noteWish()
  const reservation = await loadOccurrence(listed, isSeries)
  if (isStillWanted())
    await go({ name: 'authenticated.reservation-form' }, { data: { reservation } })
}
