/*
 * Answers the requests that act on existing reservations: deleting, checking in, ending,
 * releasing, approving, replying, enrolling and handing over. A typical handler finds the
 * occurrence that the body names, throws if the user's rights or the occurrence's state forbid the
 * action, and only then edits it through `change`, which keeps the book's indexes right and
 * returns the fresh record. Deleting and releasing go to the book without `change` and return an
 * empty object. The checks come first because the book has no rollback.
 */
import {
  ATTENDEE_LOCATION,
  ATTENDEE_RESPONSE_TYPE,
  ATTENDEE_TYPE,
  RESERVATION_TYPE_FLAGS,
  type AttendeeResponseType,
} from '@/core/codes'
import { forbidden, notFound, ServerError, type Call, type Endpoints } from '../endpoint'
import { SCHEDULERS } from '../people/people'
import { SERVICE, services } from '../settings/services'
import { toInstant } from '../zones'
import { endWithCleanUp, type Attendee, type Occurrence } from './book'
import { CHECK_IN_LEAD, maySee, occurrenceRecord } from './occurrenceRecord'
import { findReservation, occurrenceOn, readerOf } from './readEndpoints'
import { isSeries } from './recurrence'
import { release } from './releasing'
import { checkRights, mayManage } from './rights'
import { attendanceOf, saveReservation } from './saving'
import { summaryHtml } from './summary'

const { OPEN, PERMANENT, REQUIRES_ATTENDANCE_CONFIRMATION, UNCONFIRMED } = RESERVATION_TYPE_FLAGS

export const reservationActions: Endpoints = {
  'Services/ReservationsWS.svc/Save6': saveReservation,

  'Services/ReservationsWS.svc/Delete': (call) => {
    const { organisation, body } = call
    const reservation = findReservation(call, body.text('reservationId'))
    // A series needs a date to lose just one occurrence; without a date the whole series goes, and
    // a single booking is whole either way.
    const isWhole = !isSeries(reservation.recurrence) || !body.time('occurrenceDate')
    if (isWhole) {
      // The last occurrence stands for the series, so a series whose earlier dates are over can
      // still be deleted while its last one is not.
      const last = reservation.occurrences.at(-1)
      if (last) checkDeletable(call, last)
      organisation.book.remove(reservation)
    } else {
      const occurrence = findOccurrence(call)
      checkDeletable(call, occurrence)
      // `skip` keeps the occurrence in the reservation's `skipped` list and drops the reservation
      // itself once no occurrence remains.
      organisation.book.skip(occurrence)
    }
    return {}
  },

  'Services/ReservationsWS.svc/CheckIn2': (call) => {
    const occurrence = findOccurrence(call)
    const { details, start, end, checkedinby, terminated } = occurrence
    checkPresence(call, occurrence)
    if (terminated) throw new ServerError('This reservation has ended.')
    if (checkedinby) throw new ServerError('Somebody has checked in already.')
    if (!details.approved) throw new ServerError('This reservation is not approved yet.')
    if (Date.now() > end) throw new ServerError('This reservation is over.')
    // Check-in is open from the lead time before the start up to and including the end. With the
    // 15 minutes of the message, a 10:00 meeting opens at 09:45.
    if (Date.now() < start - CHECK_IN_LEAD) {
      throw new ServerError('Check-in opens 15 minutes before the start.')
    }
    return change(call, occurrence, (changed) => {
      changed.checkedinby = call.me.id
      // Only ever moves the start earlier: checking in at 09:50 for 10:00 makes it 09:50, while
      // checking in at 10:05 leaves 10:00. `date` stays as it was, so the occurrence can still be
      // identified.
      if (call.body.flag('moveStart')) changed.start = Math.min(changed.start, Date.now())
    })
  },

  'Services/ReservationsWS.svc/EndNow': (call) => {
    const occurrence = findOccurrence(call)
    checkPresence(call, occurrence)
    const now = Date.now()
    if (!occurrence.checkedinby) throw new ServerError('Nobody has checked in yet.')
    if (now < occurrence.start) throw new ServerError('This reservation has not begun yet.')
    // Ending stays possible during clean-up: with an end of 11:00 and 10 minutes of `cleanup`,
    // until 11:10.
    if (now > endWithCleanUp(occurrence)) throw new ServerError('This reservation is over.')
    return change(call, occurrence, (changed) => {
      // The end never moves later and stays at least a millisecond after the start. For 10:00 to
      // 11:00, ending at 10:20 gives 10:20, but ending at 11:05, during clean-up, keeps 11:00.
      changed.end = Math.min(changed.end, Math.max(now, changed.start + 1))
      changed.details.cleanup = 0
      // A terminated occurrence has no holds, so its places are free as soon as the book enters it
      // again. The book has removed the old holds before this callback runs; setting the flag
      // earlier would leave them in the index.
      changed.terminated = true
    })
  },

  'Services/ReservationsWS.svc/Release': (call) => {
    const occurrence = findOccurrence(call)
    checkRights(call, occurrence.details)
    const { checkedinby, start, details } = occurrence
    if (checkedinby) throw new ServerError('Somebody has checked in already.')
    if (start <= Date.now()) throw new ServerError('This reservation has begun already.')
    if (details.attendees.length > 1) {
      throw new ServerError('Others take part in this reservation. Please delete it instead.')
    }
    release(call.organisation.book, occurrence)
    return {}
  },

  'Services/ReservationsWS.svc/CreateHoliday': (call) => {
    const { organisation, body, session } = call
    const from = toInstant(body.time('startDate'), session.zone)
    const to = toInstant(body.time('endDate'), session.zone)
    const location = body.number('locationid')
    // Finds this person's permanent occurrences that overlap the period and include the given
    // place; their other bookings stay untouched.
    const permanent = organisation.book
      .ofPeople([body.number('userid')], from, to)
      .filter(
        ({ details }) =>
          details.reservationtype & PERMANENT && details.locations.includes(location),
      )
    if (!permanent.length) throw notFound('There is no permanent place to release on these days.')
    // Rights are checked for all days before the first release, so a refusal on the third day
    // doesn't leave two days released already.
    for (const occurrence of permanent) checkRights(call, occurrence.details)
    for (const occurrence of permanent) release(organisation.book, occurrence)
    return {}
  },

  'Services/ReservationsWS.svc/Approve': (call) => {
    const occurrence = findOccurrence(call)
    const { groups } = call.me
    const approvals = services.filter(({ servicetype }) => servicetype === SERVICE.approval)
    if (!approvals.some(({ id }) => occurrence.details.services.includes(id))) {
      throw new ServerError('This reservation needs no approval.')
    }
    const isApprover = approvals.some((service) => service.groups.some((id) => groups.includes(id)))
    if (!isApprover && !groups.includes(SCHEDULERS)) {
      throw forbidden('You can’t approve this reservation. Others have been asked to.')
    }
    return change(call, occurrence, ({ details }) => {
      // Applies to this occurrence alone, as `change` gives it its own details; other dates of a
      // series keep their state. `CheckIn2` refuses until this flag is set.
      details.approved = true
      details.reservationtype &= ~UNCONFIRMED
    })
  },

  'Services/ReservationsWS.svc/AcceptInvitation': (call) =>
    answerInvitation(call, ATTENDEE_RESPONSE_TYPE.ACCEPTED),
  'Services/ReservationsWS.svc/DeclineInvitation': (call) =>
    answerInvitation(call, ATTENDEE_RESPONSE_TYPE.DECLINED),
  'Services/ReservationsWS.svc/ConfirmAttendance': (call) => {
    const { recurrence } = findReservation(call, call.body.text('reservationId'))
    // `findOccurrence` would choose a date by itself if none is given, so a series must name one
    // here.
    if (isSeries(recurrence) && !call.body.time('occurrenceDate')) {
      throw new ServerError('It isn’t said which date of the series is meant.')
    }
    const occurrence = findOccurrence(call)
    const { details, start, end } = occurrence
    if (!(details.reservationtype & REQUIRES_ATTENDANCE_CONFIRMATION)) {
      throw new ServerError('This reservation doesn’t ask for a confirmation.')
    }
    if (Date.now() < start || Date.now() > end) {
      throw new ServerError('You can confirm your attendance while the reservation runs.')
    }
    const { DECLINED, CONFIRMED } = ATTENDEE_RESPONSE_TYPE
    // Checked here because `respond` would simply overwrite an earlier refusal.
    if (
      details.attendees.some((each) => each.userid === call.me.id && each.responsetype === DECLINED)
    ) {
      throw new ServerError('You have declined this reservation.')
    }
    return respond(call, occurrence, CONFIRMED)
  },

  'webapi/reservations/enrol': (call) => {
    const occurrence = findOccurrence(call)
    const { me, body } = call
    const { details, end } = occurrence
    if (!(details.reservationtype & OPEN)) throw forbidden('This reservation is not open to all.')
    if (end < Date.now()) throw new ServerError('This reservation is over.')
    // Enrolling twice succeeds without a change, so nobody is listed a second time.
    if (details.attendees.some(({ userid }) => userid === me.id)) return {}
    const attendee: Attendee = {
      userid: me.id,
      attendeetype: ATTENDEE_TYPE.OPTIONAL,
      physicallocation: ATTENDEE_LOCATION.PHYSICAL,
      locationid: body.number('locationid'),
      responsetype: ATTENDEE_RESPONSE_TYPE.ACCEPTED,
      directassign: true,
      collabgroups: [],
    }
    // Pushes to the `details` that the callback receives, not to the outer ones, which other
    // occurrences of the series may share. The book then indexes the occurrence for the new
    // attendee too.
    return change(call, occurrence, ({ details }) => details.attendees.push(attendee))
  },

  'webapi/reservations/setreservationattendance': setAttendance,
  'Services/ReservationsWS.svc/update-attending-location': setAttendance,

  /** Hands a reservation over to another host. */
  'Services/ReservationsWS.svc/RedirectReservation': (call) => {
    const occurrence = findOccurrence(call)
    checkRights(call, occurrence.details)
    const { organisation, body } = call
    const userid = body.number('userid')
    if (!organisation.people.has(userid)) throw notFound('This person is not known here.')
    return change(call, occurrence, ({ details }) => {
      const [host] = details.attendees.filter(
        ({ attendeetype }) => attendeetype === ATTENDEE_TYPE.HOST,
      )
      details.attendees = details.attendees.filter((attendee) => attendee.userid !== userid)
      if (host) host.userid = userid
    })
  },

  'Services/ReservationsWS.svc/GetOccurrenceHtmlSummary': (call) => {
    const occurrence = findVisible(call)
    return {
      metaData: { htmloutput: summaryHtml(occurrence, call.organisation, call.person) },
    }
  },
}

/** The occurrence that a request names; without a date, the current, next or last one. */
export function findOccurrence(call: Call): Occurrence {
  const { body, session } = call
  const reservation = findReservation(call, body.text('reservationId'))
  return occurrenceOn(reservation, body.time('occurrenceDate'), [reservation.zone, session.zone])
}

/**
 * Adds the privacy check to `findOccurrence`, for callers that show an occurrence's contents.
 */
export function findVisible(call: Call) {
  const occurrence = findOccurrence(call)
  if (!maySee(occurrence.details, call.person)) throw forbidden('This reservation is private.')
  return occurrence
}

/**
 * The book takes the occurrence out of its indexes, copies its details, runs `how` and enters it
 * again. So `how` must edit the occurrence it receives, not details read earlier, and must not
 * throw, or the occurrence would stay out of the indexes. The record is built afterwards and shows
 * the new values.
 */
function change(call: Call, occurrence: Occurrence, how: (occurrence: Occurrence) => unknown) {
  call.organisation.book.change(occurrence, how)
  return occurrenceRecord(occurrence, readerOf(call))
}

function checkDeletable(call: Call, occurrence: Occurrence) {
  checkRights(call, occurrence.details)
  if (occurrence.details.reservationtype & PERMANENT) {
    throw new ServerError('A permanent place can only be released, day by day.')
  }
  // Deletable until clean-up is over: with an end of 11:00 and 10 minutes of `cleanup`, it is
  // refused from 11:10 on.
  if (endWithCleanUp(occurrence) <= Date.now()) throw new ServerError('This reservation is over.')
}

/** Throws unless the user attends or manages the reservation, and it has a non-permanent place. */
function checkPresence(call: Call, { details }: Occurrence) {
  const isIn = details.attendees.some(({ userid }) => userid === call.me.id)
  if (!isIn && !mayManage(call, details))
    throw forbidden('You don’t take part in this reservation.')
  if (!details.locations.length) throw new ServerError('This reservation has no place.')
  if (details.reservationtype & PERMANENT) {
    throw new ServerError('A permanent place needs no check-in.')
  }
}

function answerInvitation(call: Call, response: AttendeeResponseType) {
  const occurrence = findOccurrence(call)
  // Measured against the end, so an invitation can still be answered while the meeting runs.
  if (occurrence.end < Date.now()) throw new ServerError('This reservation is over.')
  return respond(call, occurrence, response)
}

function respond(call: Call, occurrence: Occurrence, response: AttendeeResponseType) {
  const { me } = call
  const { attendees } = occurrence.details
  // A user may have several entries; one as host is enough to refuse the answer.
  const own = attendees.filter(({ userid }) => userid === me.id)
  if (!own.length) throw forbidden('You are not invited to this reservation.')
  if (own.some(({ attendeetype }) => attendeetype === ATTENDEE_TYPE.HOST)) {
    throw new ServerError('You are the host of this reservation.')
  }
  return change(call, occurrence, ({ details }) => {
    // Searches the list again because `own` holds entries from before the copy. Setting the
    // response there would miss this occurrence and could alter others of the series.
    for (const attendee of details.attendees) {
      if (attendee.userid === me.id) attendee.responsetype = response
    }
  })
}

/** Sets whether an attendee takes part in person or remotely, and at which place. */
function setAttendance(call: Call) {
  const { body, person } = call
  const occurrence = findOccurrence(call)
  // Without a `userid` the request concerns the person themselves; acting for somebody else needs
  // rights to the reservation.
  const userid = body.number('userid') || person.id
  const locationid = body.number('locationid')
  if (userid !== person.id) checkRights(call, occurrence.details)
  if (!occurrence.details.attendees.some((attendee) => attendee.userid === userid)) {
    throw forbidden('This person doesn’t take part in the reservation.')
  }
  // A `locationid` of 0 means that no place is named, so it passes and is stored below.
  if (locationid && !occurrence.details.locations.includes(locationid)) {
    throw notFound('This place is not part of the reservation.')
  }
  return change(call, occurrence, ({ details }) => {
    for (const attendee of details.attendees) {
      if (attendee.userid !== userid) continue
      // Only a request that sends this field changes how the person attends; the place is written
      // every time.
      if (body.has('physicallocation')) {
        attendee.physicallocation = attendanceOf(body.number('physicallocation'))
      }
      attendee.locationid = locationid
    }
  })
}
