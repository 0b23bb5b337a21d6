import { addMinutes } from 'date-fns'
import type { Instant } from '@/core/dates/clocks'
import { ATTENDEE_LOCATION, RECURRENCE_TYPES, RESERVATION_TYPE_FLAGS } from '@/core/codes'
import { isWebAddress } from '@/core/text/isWebAddress'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import {
  isTargetUserHost,
  isTargetUserIsAttendee,
  isTargetUserIsHostOrAttendee,
} from '@/reservations/attendees/attendeeRoles'

/** The user, the current time and the organisation's settings, for deciding what is allowed. */
export interface Viewer {
  now: Instant
  userid?: number
  isScheduler: boolean
  /** Ids of the people for whom the user may act. */
  delegateFor: readonly number[]
  /** Whether attendees, and not only hosts, may check in or out. */
  attendeesCheckIn: boolean
  attendeesCheckOut: boolean
  /** Ids of the services that need approval. */
  approvalServices: readonly number[]
  /** The user may approve at least one of those services. */
  isApprover: boolean
}

const { OPEN, PERMANENT, REQUIRES_ATTENDANCE_CONFIRMATION } = RESERVATION_TYPE_FLAGS

/** What a person may do with a reservation at this moment. */
export const allowedActions = {
  isCheckInValid(reservation: ReservationOccurrence, viewer: Viewer) {
    const { now, attendeesCheckIn } = viewer
    const { locations, terminated, checkinenabled, checkedinby, approved } = reservation
    return (
      locations.length > 0 &&
      !isPermanent(reservation) &&
      !terminated &&
      now <= endOf(reservation) &&
      checkinenabled &&
      now >= (reservation.utcearliestcheckin ?? reservation.earliestcheckin) &&
      !checkedinby &&
      approved &&
      (manages(reservation, viewer) || (attendeesCheckIn && attends(reservation, viewer)))
    )
  },

  isCheckOutValid(reservation: ReservationOccurrence, viewer: Viewer) {
    const { now, attendeesCheckOut } = viewer
    return (
      !!reservation.checkedinby &&
      reservation.locations.length > 0 &&
      !isPermanent(reservation) &&
      startOf(reservation) <= now &&
      now <= endWithCleanUp(reservation) &&
      (manages(reservation, viewer) || (attendeesCheckOut && attends(reservation, viewer)))
    )
  },

  isEditValid(reservation: ReservationOccurrence, viewer: Viewer): boolean {
    return (
      !isPermanent(reservation) &&
      (viewer.isScheduler ||
        (manages(reservation, viewer) && endWithCleanUp(reservation) > viewer.now) ||
        allowedActions.isReleaseValid(reservation, viewer))
    )
  },

  canShowEditSeriesButton(reservation: ReservationOccurrence, viewer: Viewer) {
    return (
      manages(reservation, viewer) &&
      reservation.reservationrecurrence?.recurrencetype !== RECURRENCE_TYPES.NONE &&
      !isPermanent(reservation)
    )
  },

  isLocationInfoValid: ({ locations }: ReservationOccurrence) => locations.length > 0,

  isAttendeeInfoValid: ({ attendees }: ReservationOccurrence) => attendees.length > 1,

  isAcceptValid(reservation: ReservationOccurrence, viewer: Viewer) {
    return (
      attends(reservation, viewer) &&
      endOf(reservation) > viewer.now &&
      !ownEntry(reservation, viewer)?.hasAccepted
    )
  },

  isDeclineValid(reservation: ReservationOccurrence, viewer: Viewer) {
    return (
      attends(reservation, viewer) &&
      endOf(reservation) > viewer.now &&
      !ownEntry(reservation, viewer)?.hasDeclined
    )
  },

  isEnrollValid(reservation: ReservationOccurrence, { now, userid }: Viewer) {
    return (
      !isTargetUserIsHostOrAttendee(reservation.attendees, userid) &&
      endOf(reservation) > now &&
      !!(reservation.reservationtype & OPEN)
    )
  },

  isConfirmAttendanceValid(reservation: ReservationOccurrence, viewer: Viewer) {
    const own = ownEntry(reservation, viewer)
    return (
      !!(reservation.reservationtype & REQUIRES_ATTENDANCE_CONFIRMATION) &&
      attends(reservation, viewer) &&
      !own?.hasDeclined &&
      !own?.hasConfirmed &&
      startOf(reservation) < viewer.now &&
      endOf(reservation) > viewer.now
    )
  },

  isReleaseValid(reservation: ReservationOccurrence, viewer: Viewer) {
    return (
      manages(reservation, viewer) &&
      !reservation.checkedinby &&
      startOf(reservation) > viewer.now &&
      reservation.attendees.length === 1
    )
  },

  isJoinOnlineMeetingValid(reservation: ReservationOccurrence, { now }: Viewer) {
    return onlineMeetings(reservation).length > 0 && endOf(reservation) > now
  },

  isDeleteValid(reservation: ReservationOccurrence, viewer: Viewer) {
    return (
      manages(reservation, viewer) &&
      endWithCleanUp(reservation) > viewer.now &&
      !isPermanent(reservation)
    )
  },

  isCopyValid: (reservation: ReservationOccurrence) => !isPermanent(reservation),

  isCutValid: (reservation: ReservationOccurrence, viewer: Viewer): boolean =>
    allowedActions.isEditValid(reservation, viewer),

  isApproveValid(reservation: ReservationOccurrence, viewer: Viewer) {
    const { approvalServices, isApprover, isScheduler } = viewer
    return (
      !isPermanent(reservation) &&
      !reservation.approved &&
      reservation.services.some((id) => approvalServices.includes(id)) &&
      (isApprover || isScheduler)
    )
  },
}

export type ActionTest = keyof typeof allowedActions

/** The person has yet to say where they take part. */
export function isAttendanceValid(reservation: ReservationOccurrence, viewer: Viewer) {
  const { physicallocation, locationid } = ownEntry(reservation, viewer) ?? {}
  const places = reservation.locations.length
  return (
    endOf(reservation) > viewer.now &&
    ((places > 0 && physicallocation === ATTENDEE_LOCATION.LEGACY) ||
      (places > 1 && physicallocation === ATTENDEE_LOCATION.PHYSICAL && locationid === 0))
  )
}

/** Only a reservation in progress can be extended. */
export function isExtendValid(reservation: ReservationOccurrence, viewer: Viewer) {
  return (
    allowedActions.isEditValid(reservation, viewer) &&
    !reservation.terminated &&
    startOf(reservation) <= viewer.now &&
    endOf(reservation) > viewer.now
  )
}

/** Only meetings with a web URL: others, such as `javascript:`, could run code in this page. */
export function onlineMeetings({ joinonlinemeetingurl }: ReservationOccurrence) {
  return joinonlinemeetingurl.filter(({ url }) => isWebAddress(url))
}

export function isPermanent({ reservationtype }: Pick<ReservationOccurrence, 'reservationtype'>) {
  return !!(reservationtype & PERMANENT)
}

export function isDelegateOf({ attendees }: ReservationOccurrence, delegateFor: readonly number[]) {
  return attendees.some(({ isHost, userid = 0 }) => isHost && delegateFor.includes(userid))
}

function manages(reservation: ReservationOccurrence, viewer: Viewer) {
  return (
    viewer.isScheduler ||
    isTargetUserHost(reservation.attendees, viewer.userid) ||
    isDelegateOf(reservation, viewer.delegateFor)
  )
}

function attends({ attendees }: ReservationOccurrence, { userid }: Viewer) {
  return isTargetUserIsAttendee(attendees, userid)
}

function ownEntry({ attendees }: ReservationOccurrence, { userid }: Viewer) {
  return attendees.find((attendee) => String(attendee.userid) === String(userid))
}

function startOf({ utcstartdate, startdate }: ReservationOccurrence): Date {
  return utcstartdate ?? startdate
}

function endOf({ utcenddate, enddate }: ReservationOccurrence): Date {
  return utcenddate ?? enddate
}

function endWithCleanUp(reservation: ReservationOccurrence) {
  return addMinutes(endOf(reservation), reservation.customcleanuptime)
}
