import { toRaw } from 'vue'
import {
  ATTENDEE_SPECIFIED_LOCATION,
  RECURRENCE_RANGES,
  RECURRENCE_TYPES,
  RESERVATION_TYPE_FLAGS,
} from '@/core/codes'
import { addDays, dayDifference } from '@/core/dates/calendar'
import type { Instant, WallClock } from '@/core/dates/clocks'
import { instantOf } from '@/core/dates/dates'
import { Attendee } from '@/core/records/people/attendee'
import { ReservationRecurrence } from '@/core/records/reservations/recurrence'
import {
  ReservationOccurrence,
  type ReservationException,
  type ServiceOrder,
} from '@/core/records/reservations/reservation'
import { FormObject } from '@/forms/managed/FormObject'
import { ianaZone } from '@/profile/ianaZone'
import { useSettingsStore } from '@/organisation/settingsStore'
import { followSeries, seriesFields } from '@/recurrence/occurrences/followSeries'
import { endsTooEarly, proposedEnd } from '@/recurrence/pattern'
import { copyReservation } from '@/core/records/reservations/copyReservation'
import { isWholeSeries } from '../series/isWholeSeries'
import { mergeChanges } from './mergeChanges'
import { touchedFields } from './touchedFields'

export type ReservationDraft = ReturnType<typeof useReservationDraft>

const { UNKNOWN, RESERVATION, REQUIRES_ATTENDANCE_CONFIRMATION } = RESERVATION_TYPE_FLAGS

/**
 * The reservation while it is being edited: a copy, so that lists and cards go on showing the one
 * that is saved. `edited` is called after changes that may cause conflicts or affect the rules.
 */
export function useReservationDraft(given: ReservationOccurrence, edited: () => void) {
  const reservation = editableCopy(given)

  function change(patch: Partial<ReservationOccurrence>) {
    reservation.change(withExceptions(patch))
  }

  /** For what follows from rules and minimum times: it is saved, but isn't the person's change. */
  function adjust(patch: Partial<ReservationOccurrence>) {
    Object.assign(reservation, withExceptions(patch))
    reservation.change({})
  }

  function withExceptions(patch: Partial<ReservationOccurrence>) {
    const { exceptions } = reservation
    const isOfSeries = seriesFields.some((field) => patch[field] !== undefined)
    if (!exceptions.length || patch.exceptions || !isOfSeries) return patch
    const after = { ...reservation, ...patch }
    return { ...patch, exceptions: followSeries(exceptions, reservation, after) }
  }

  function edit(patch: Partial<ReservationOccurrence>) {
    change(patch)
    edited()
  }

  /** Sets the times, keeping wall clocks, time zone and UTC instants consistent. */
  function setTimes(times: {
    start?: WallClock
    end?: WallClock
    /** The matching instants, if the caller knows them. */
    utcstart?: Instant | null
    utcend?: Instant | null
    /** The server's zone code. Passed alone, it keeps the wall clocks and moves the instants. */
    timezone?: string | null
  }) {
    edit(withMoments(times))
  }

  function withMoments({
    start: startdate = reservation.startdate,
    end: enddate = reservation.enddate,
    utcstart = reservation.utcstartdate,
    utcend = reservation.utcenddate,
    timezone = reservation.timezone,
  }: Parameters<typeof setTimes>[0]) {
    const zone = ianaZone(timezone)
    const utcstartdate = instantOf(startdate, zone, utcstart)
    const utcenddate = instantOf(enddate, zone, utcend)
    return { startdate, enddate, utcstartdate, utcenddate, timezone, ...movedSeries(startdate) }
  }

  /** Sets what one press on the scheduler's grid chooses, which nobody would miss. */
  function propose(locations: readonly number[], times: Parameters<typeof setTimes>[0]) {
    const ids = [...new Set(locations)]
    adjust({ locations: ids, ...attendeesWithin(ids), ...withMoments(times) })
    edited()
  }

  /** What of a series goes along when it begins on another day. */
  function movedSeries(start: WallClock): { reservationrecurrence?: ReservationRecurrence } {
    const { reservationrecurrence: recurrence } = reservation
    if (!recurrence || !isWholeSeries(reservation)) return {}
    const moved = { ...seriesWeekday(recurrence, start), ...seriesEnd(recurrence, start) }
    if (!Object.keys(moved).length) return {}
    return { reservationrecurrence: new ReservationRecurrence({ ...toRaw(recurrence), ...moved }) }
  }

  /** A meeting on Tuesdays that is moved to a Wednesday takes place on Wednesdays. */
  function seriesWeekday({ recurrencetype, repeaton }: ReservationRecurrence, start: WallClock) {
    const { id, startdate, exceptions, original } = reservation
    const [former, next] = [1 << startdate.getDay(), 1 << start.getDay()]
    const isOnThatDay = recurrencetype === RECURRENCE_TYPES.WEEKLY && repeaton === former
    // Changed dates keep their weekday, and a saved series may just begin some weeks later.
    if (!isOnThatDay || next === former || exceptions.length) return {}
    const isMeant = !id || Math.abs(dayDifference(original.startdate, start)) < 7
    return { repeaton: isMeant ? next : 1 << original.startdate.getDay() }
  }

  /** The end that was chosen for a series, and for which start, by the later one of a move. */
  const chosenEnds = new WeakMap<Date, { endby: Date; first: WallClock }>()

  /** A series that is moved past its end takes its end along, until it is moved back. */
  function seriesEnd(recurrence: ReservationRecurrence, start: WallClock) {
    if (recurrence.range !== RECURRENCE_RANGES.END_BY || !recurrence.endby) return {}
    const first = reservation.startdate
    const chosen = chosenEnds.get(recurrence.endby) ?? { endby: recurrence.endby, first }
    const { endby, first: before } = chosen
    const second = proposedEnd(recurrence.recurrencetype, start, recurrence.frequency)
    const moved = addDays(endby, dayDifference(before, start))
    const next = !endsTooEarly({ endby }, start) ? endby : moved > second ? moved : second
    chosenEnds.set(next, chosen)
    return next === recurrence.endby ? {} : { endby: next }
  }

  /** Attendees assigned to a removed place become unassigned. */
  function setLocations(locations: readonly number[]) {
    const ids = [...new Set(locations)]
    edit({ locations: ids, ...attendeesWithin(ids) })
  }

  function attendeesWithin(locations: readonly number[]) {
    return movedAttendees((id) => (locations.includes(id) ? id : undefined))
  }

  /** Attendees assigned to the former place move to the new one. */
  function swapLocation(former: number, next: number) {
    const others = reservation.locations.filter((id) => id !== former && id !== next)
    edit({
      locations: [...others, next],
      ...movedAttendees((id) => (id === former ? next : id)),
    })
  }

  function movedAttendees(placeFor: (former: number) => number | undefined) {
    const attendees = reservation.attendees.map((attendee) => {
      if (!attendee.locationid) return attendee
      const locationid = placeFor(attendee.locationid) ?? ATTENDEE_SPECIFIED_LOCATION.UNSPECIFIED
      if (locationid === attendee.locationid) return attendee
      return new Attendee({ ...toRaw(attendee), locationid })
    })
    return attendees.some((attendee, index) => attendee !== reservation.attendees[index])
      ? { attendees }
      : {}
  }

  function setFieldValue(fieldname: string | undefined, value: unknown) {
    change({
      fieldvalues: reservation.fieldvalues.map((field) =>
        field.fieldname === fieldname ? { ...field, value } : field,
      ),
    })
  }

  /** Scripts write directly into the draft: this updates the instants and registers the changes. */
  function takeScriptChanges() {
    const { utcstartdate, utcenddate } = reservation
    const times = withMoments({})
    const isMoved =
      times.utcstartdate.getTime() !== utcstartdate?.getTime() ||
      times.utcenddate.getTime() !== utcenddate?.getTime()
    adjust(isMoved ? times : {})
  }

  /**
   * Merges what others have saved meanwhile into the fields that the user hasn't touched, and makes
   * `stored` the base for further changes. False when there is nothing new to report.
   */
  function takeStored(stored: ReservationOccurrence) {
    const touched = touchedFields(reservation)
    const theirs = editableCopy(stored).propertiesToSync
    const { merged, hasNews } = mergeChanges(
      { base: reservation.original, mine: reservation.propertiesToSync, theirs },
      touched,
    )
    if (!hasNews) {
      // Guests' responses and the server's notes on orders are saved too, but need no second press.
      Object.assign(reservation, { attendees: merged.attendees, orders: merged.orders })
      return false
    }
    // Clear `deleted`, or the save rules would skip the reservation.
    reservation.change({ ...theirs, deleted: false })
    reservation.checkpoint()
    Object.assign(reservation, merged)
    Object.assign(reservation, attendeesWithin(reservation.locations))
    // These stay the person's changes.
    reservation.change(
      Object.fromEntries(touched.map((field) => [field, Reflect.get(reservation, field)])),
    )
    edited()
    return true
  }

  return {
    /** Change it only through the functions below. */
    reservation,
    change,
    adjust,
    setTimes,
    propose,
    setLocations,
    swapLocation,
    setMinutes: (minutes: { custompreparationtime?: number; customcleanuptime?: number }) =>
      edit(minutes),
    setAttendees: (attendees: readonly Attendee[]) => change({ attendees: [...attendees] }),
    setCategories: (categories: readonly number[]) => change({ categories: [...categories] }),
    setServices: (services: readonly number[]) => edit({ services: [...services] }),
    setOrders: (orders: readonly ServiceOrder[]) => change({ orders: [...orders] }),
    setRecurrence: (
      reservationrecurrence: ReservationRecurrence,
      exceptions: readonly ReservationException[],
    ) => edit({ reservationrecurrence, exceptions: [...exceptions] }),
    setFlag: (flag: number, isOn: boolean) =>
      change({ reservationtype: typeWith(reservation.reservationtype, flag, isOn) }),
    setFieldValue,
    takeScriptChanges,
    takeStored,
  }
}

function editableCopy(given: ReservationOccurrence): FormObject<ReservationOccurrence> {
  const copy = copyReservation(toRaw(given))
  const values = new Map(copy.fieldvalues.map(({ id, value }) => [id, value]))
  const fieldvalues = useSettingsStore().fields.map((definition) => ({
    ...definition,
    value: values.get(definition.id) ?? null,
  }))
  const reservation = new FormObject({ ...toRaw(copy), fieldvalues } as ReservationOccurrence)
  // A form object has the fields of its record, but not the getters and methods of its class.
  const { constructor: _, ...reckoned } = Object.getOwnPropertyDescriptors(
    ReservationOccurrence.prototype,
  )
  return Object.defineProperties(reservation, reckoned)
}

/** Sets or clears a type flag. Turning on open enrolment also turns on attendance confirmation. */
export function typeWith(type: number, flag: number, isOn: boolean) {
  const known = type === UNKNOWN ? RESERVATION : type
  if (!isOn) return known & ~flag
  return known & flag ? known : known | flag | REQUIRES_ATTENDANCE_CONFIRMATION
}
