import { MIN_DATE, RESERVATION_TYPE_FLAGS, RULE_TYPES, type RuleType } from '@/core/codes'
import { addDays, startOfDay } from '@/core/dates/calendar'
import { toServerIsoString } from '@/core/dates/dates'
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
import { isEqualAsText } from '@/core/text/isEqualAsText'
import { isWebAddress } from '@/core/text/isWebAddress'
import { useSettingsStore } from '@/organisation/settingsStore'
import { isTargetUserIsAttendee } from '@/reservations/attendees/attendeeRoles'
import { useClipboardStore } from '@/reservations/clipboardStore'
import { onlyLocation } from '@/reservations/onlyLocation'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { useSlideUpNavigatorStore } from '@/ui/panels/slideUpNavigatorStore'
import { allowedActions, isExtendValid, onlineMeetings, type Viewer } from './allowedActions'
import { loadOccurrence, occurrenceAddress } from './loadOccurrence'
import { occurrenceKey } from './occurrenceKey'
import { endOf, hasSameSlot } from './occurrenceTimes'
import type { Reschedule } from './rescheduled'
import {
  ATTENDEES_SLIDE_UP,
  LOCATIONS_SLIDE_UP,
  RESERVATION_OPTIONS_SLIDE_UP,
  SUMMARY_SLIDE_UP,
  useReservationPanelsStore,
} from './reservationPanelsStore'

const SUMMARY_PAGE = 'authenticated.reservation-summary'

/** An action's parameters. They also fill the placeholders of its text. */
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
  /** The variants of the action, each with a button of its own. */
  choices?: (reservation: ReservationOccurrence) => ActionChoice[]
  /**
   * For an action that saves the whole record: reloads it and applies the change. The result goes
   * to the rules and then to `perform`. Undefined if the record already has the change.
   */
  change?: (
    seen: ReservationOccurrence,
    choice: ActionChoice,
  ) => Promise<ReservationOccurrence | undefined>
  perform: (reservation: ReservationOccurrence, choice: ActionChoice) => Promise<unknown> | void
  /** After a lost response: whether the action took effect. `now` is null if the record is gone. */
  isDone?: (now: ReservationOccurrence | null, sent: ReservationOccurrence) => boolean
  /** It leads to another page, panel or window and leaves the reservation as it is. */
  leads?: boolean
  /** Text key of the question that the user answers first. */
  question?: string
  /** The types of administrators' rules to run first. */
  rules?: readonly RuleType[]
  /** Running it twice is harmless, so it can be retried after a failure. */
  mayRetry?: boolean
  /** Text keys of the success and failure messages. */
  done?: string
  failed?: string
}

const table = {
  checkIn: {
    icon: 'check-circle-outline',
    text: 'common.checkin',
    isAllowed: allowedActions.isCheckInValid,
    perform: (reservation) =>
      checkInReservation({
        ...occurrenceKey(reservation),
        latitude: 0,
        longitude: 0,
        moveStart: false,
      }),
    isDone: (now) => !!now?.checkedinby,
    rules: [RULE_TYPES.CHECKIN],
    mayRetry: true,
    done: 'mobile.action-done.check-in',
    failed: 'mobile.check-in-fail',
  },
  checkOut: {
    icon: 'location-exit',
    text: 'common.checkout',
    isAllowed: allowedActions.isCheckOutValid,
    perform: (reservation) => endNowReservation(occurrenceKey(reservation)),
    isDone: isGivenBack,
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
    change: async (seen, { minutes = 0 }) => (await fetchChanges()).extended(seen, minutes),
    perform: (extended) => saveReservation(buildSave6RequestWithTimezone(extended)),
    isDone: isSavedAs,
    rules: [RULE_TYPES.SAVE],
    mayRetry: true,
    done: 'mobile.action-done.extend',
  },
  move: {
    icon: 'pencil',
    text: 'common.edit',
    isAllowed: allowedActions.isEditValid,
    // No button: the target comes from a drag or a paste.
    choices: () => [],
    change: async (seen, { change = {} }) => (await fetchChanges()).moved(seen, change),
    perform: async (moved) => (await fetchChanges()).saveMoved(moved),
    isDone: isSavedAs,
    rules: [RULE_TYPES.SAVE, RULE_TYPES.INLINE],
    mayRetry: true,
  },
  open: {
    icon: 'arrow-expand',
    text: 'common.open',
    // The summary page already shows everything.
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
    perform: (reservation) => acceptInvitation(occurrenceKey(reservation)),
    isDone: (now) => isAnswered(now, ({ hasAccepted }) => hasAccepted),
    mayRetry: true,
    done: 'mobile.action-done.accept',
  },
  decline: {
    icon: 'thumb-down-outline',
    text: 'common.decline',
    isAllowed: allowedActions.isDeclineValid,
    perform: (reservation) => declineInvitation(occurrenceKey(reservation)),
    isDone: (now) => isAnswered(now, ({ hasDeclined }) => hasDeclined),
    mayRetry: true,
    done: 'mobile.action-done.decline',
  },
  enrol: {
    icon: 'account-plus-outline',
    text: 'common.enrol',
    isAllowed: allowedActions.isEnrollValid,
    perform: enrol,
    isDone: (now) => !!now && isTargetUserIsAttendee(now.attendees, useAuthkitStore().userid),
    rules: [RULE_TYPES.SAVE],
    mayRetry: true,
    done: 'mobile.action-done.enrol',
  },
  confirmAttendance: {
    icon: 'account-check-outline',
    text: 'mobile.confirmattendance',
    isAllowed: allowedActions.isConfirmAttendanceValid,
    perform: (reservation) => confirmAttendanceInReservation(occurrenceKey(reservation)),
    isDone: (now) => isAnswered(now, ({ hasConfirmed }) => hasConfirmed),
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
    perform: release,
    isDone: isGivenBack,
    done: 'mobile.action-done.release',
  },
  delete: {
    icon: 'trash-can-outline',
    text: 'common.delete',
    isAllowed: allowedActions.isDeleteValid,
    perform: (reservation) => deleteReservation(occurrenceKey(reservation)),
    isDone: (now) => !now || now.deleted,
    question: 'mobile.reservation.delete-confirm',
    rules: [RULE_TYPES.DELETE],
    mayRetry: true,
    done: 'mobile.action-done.delete',
    failed: 'mobile.reservation.deleting-fail',
  },
  approve: {
    icon: 'thumb-up-outline',
    text: 'outlookui.reservation.approve-btn',
    isAllowed: allowedActions.isApproveValid,
    perform: (reservation) => approveReservation(occurrenceKey(reservation)),
    isDone: (now) => !!now?.approved,
    rules: [RULE_TYPES.SAVE],
    mayRetry: true,
    done: 'mobile.action-done.approve',
  },
} satisfies Record<string, ReservationAction>

export type ActionName = keyof typeof table

/** All reservation actions, in the order in which the options list shows them. */
export const reservationActions: Readonly<Record<ActionName, ReservationAction>> = table

/** Loaded lazily, to keep it and the code for orders out of the agenda's bundle. */
function fetchChanges() {
  return fetchCode(() => import('./changedReservation'))
}

function isSavedAs(now: ReservationOccurrence | null, sent: ReservationOccurrence) {
  return !!now && hasSameSlot(now, sent)
}

/** Servers differ in what they leave of a reservation that was ended or released. */
function isGivenBack(now: ReservationOccurrence | null, before: ReservationOccurrence) {
  if (!now || now.deleted || now.terminated) return true
  return endOf(now) < endOf(before) || (before.locations.length > 0 && !now.locations.length)
}

/** Whether the signed-in user's attendee entry satisfies `fits`. */
function isAnswered(now: ReservationOccurrence | null, fits: (own: Attendee) => boolean) {
  const { userid } = useAuthkitStore()
  return !!now?.attendees.some(
    (attendee) => isEqualAsText(attendee.userid, userid) && fits(attendee),
  )
}

async function enrol(reservation: ReservationOccurrence) {
  const { id, attendees, locations } = reservation
  const { userid } = useAuthkitStore()
  if (isTargetUserIsAttendee(attendees, userid)) return undefined
  const { occurrenceDate } = occurrenceKey(reservation)
  return sendEnrolment({
    occurrencedate: occurrenceDate ? toServerIsoString(occurrenceDate) : MIN_DATE,
    reservationid: id,
    locationid: onlyLocation(locations),
  })
}

/** A permanent place is released for the day only, regardless of its reservation's end. */
function release(reservation: ReservationOccurrence) {
  const { reservationtype, startdate, attendees, locations } = reservation
  if (reservationtype !== RESERVATION_TYPE_FLAGS.PERMANENT)
    return releaseReservation(occurrenceKey(reservation))
  return createHoliday({
    startDate: startdate,
    endDate: addDays(startOfDay(startdate), 1),
    userid: attendees[0]?.userid ?? 0,
    locationid: locations[0] ?? 0,
  })
}

/** Puts it on the application's clipboard, for the next booking. */
function copy(reservation: ReservationOccurrence) {
  useClipboardStore().copy(reservation)
}

/** Opens the summary panel, or the summary page if that panel is already open. */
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
