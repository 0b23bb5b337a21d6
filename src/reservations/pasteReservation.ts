/*
 * Builds a new reservation from a copied one. The source goes through JSON into a fresh object,
 * with its id, state and recurrence cleared on the way. That object then moves to the booking's
 * slot, its orders are adapted, and its attendees are rebuilt around the target user. All changes
 * are made to the fresh object, and the caller gets it back unsaved.
 */
import { ATTENDEE_RESPONSE_TYPE, ATTENDEE_TYPE } from '@/core/codes'
import type { WallClock } from '@/core/dates/clocks'
import { toZoneWallClock, zonedWallClockToUtc } from '@/core/dates/dates'
import { minutesBetween, plusMinutes } from '@/core/dates/wallMinutes'
import { Attendee } from '@/core/records/people/attendee'
import {
  reservationToJSON,
  toTrackedReservation,
  type ReservationOccurrence,
} from '@/core/records/reservations/reservation'
import { isEqualAsText } from '@/core/text/isEqualAsText'
import { useContactsStore } from '@/people/contactsStore'
import { useUserStore } from '@/people/userStore'
import { ianaZone } from '@/profile/ianaZone'
import { useSettingsStore } from '@/organisation/settingsStore'
import { hostAttendance } from './attendees/attendeeData'
import { useClipboardStore } from './clipboardStore'
import { useNewReservationStore } from './newReservationStore'
import { parseAttendee } from './attendees/parseAttendee'

/**
 * If either date is null, `moveTo` leaves the copied times as they are.
 */
interface Slot {
  startdate: WallClock | null
  enddate: WallClock | null
  timezone?: string
}

/** A new reservation like the copied one, at the time of the booking in progress. */
export async function pasteReservationFromClipboard(keepTimes = false) {
  // The function is async, so an empty clipboard reaches the caller as a rejected promise.
  const { reservation } = useClipboardStore()
  if (!reservation) throw new Error('No reservation was copied')
  return pasteReservation(reservation, keepTimes)
}

/** The same for a given reservation, whatever the clipboard holds. */
export async function pasteReservation(
  copied: ReservationOccurrence,
  keepTimes: boolean,
): Promise<ReservationOccurrence> {
  const { fields } = useSettingsStore()
  // A copy: the clipboard can be pasted again.
  const reservation = toTrackedReservation(
    {
      ...reservationToJSON(copied),
      id: '',
      deleted: false,
      terminated: false,
      inconflict: false,
      checkedinby: 0,
      approved: false,
      reservationrecurrence: null,
      exceptions: [],
      reservationtype: 0,
      earliestcheckin: new Date(0),
      occurrencedate: '',
    },
    fields,
  )
  // Moving changes the times but not `timezone`, which the serving times below are converted to.
  if (!keepTimes) moveTo(reservation, useNewReservationStore().reservationDataFromContext())
  for (const order of reservation.orders) {
    // Only the time of day counts: saving puts it on the new day.
    const { utcservingtimedate } = order
    // An order without a UTC time keeps the `servingtimedate` it was copied with.
    if (utcservingtimedate)
      order.servingtimedate = toZoneWallClock(utcservingtimedate, ianaZone(reservation.timezone))
    // Otherwise the order would carry a second serving time, still tied to the old day.
    delete order.utcservingtimedate
    // With their old ids, the items would still point to those of the copied reservation.
    for (const item of order.orderitems) item.serviceorderitemid = 0
  }
  reservation.attendees = await pastedAttendees(copied.attendees)
  return reservation
}

/** Resets all responses and makes the target user the host; the others become optional. */
async function pastedAttendees(copied: readonly Attendee[]) {
  const { targetUser } = useUserStore()
  // Attendees without a user id are left out of this lookup, but they are still pasted below.
  const ids = copied.flatMap(({ userid }) => userid ?? [])
  const contacts = await useContactsStore().getContactsByIds(ids)
  const attendees = copied.map(
    ({ locationid, physicallocation, userid, collabgroups, directassign }) => {
      const isHost = isEqualAsText(userid, targetUser.id)
      const data = {
        attendeetype: isHost ? ATTENDEE_TYPE.HOST : ATTENDEE_TYPE.OPTIONAL,
        locationid,
        physicallocation,
        responsetype: ATTENDEE_RESPONSE_TYPE.NONE,
        userid,
        collabgroups,
        directassign,
      }
      return new Attendee(parseAttendee(data, contacts))
    },
  )
  // The target user was among the copied attendees and has just been made host. Adding them again
  // would list them twice.
  if (attendees.some(({ isHost }) => isHost)) return attendees
  const host = { userid: targetUser.id ?? undefined, ...hostAttendance }
  // `contacts` was requested for the copied ids, which don't include the target user here, so
  // their own record is passed instead.
  return [...attendees, new Attendee(parseAttendee(host, [targetUser]))]
}

/** Moves it to the slot's start. Keeps its zone, and its duration up to the slot's length. */
function moveTo(reservation: ReservationOccurrence, slot: Slot) {
  if (!slot.startdate || !slot.enddate) return
  // A copied reservation of 180 minutes in a slot of 60 gets 60; one of 60 in a slot of 120 keeps
  // 60.
  const minutes = Math.min(
    minutesBetween(reservation.startdate, reservation.enddate),
    minutesBetween(slot.startdate, slot.enddate),
  )
  const end = plusMinutes(slot.startdate, minutes)
  // The slot's wall clock belongs to the slot's zone, which may not be the reservation's. Going
  // through UTC keeps the moment: 14:00 at UTC+2 is 12:00 UTC, and so 13:00 for a reservation at
  // UTC+1.
  reservation.utcstartdate = zonedWallClockToUtc(slot.startdate, ianaZone(slot.timezone))
  reservation.utcenddate = zonedWallClockToUtc(end, ianaZone(slot.timezone))
  const zone = ianaZone(reservation.timezone)
  reservation.startdate = toZoneWallClock(reservation.utcstartdate, zone)
  reservation.enddate = toZoneWallClock(reservation.utcenddate, zone)
}
