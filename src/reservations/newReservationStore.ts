/*
 * Keeps what is known so far about one new booking and derives a reservation's first fields from
 * it. Each update merges the changes into a copy, makes sure of a host, rebuilds the attendees
 * from the required and optional ones, and only then replaces the context. The time slot is
 * calculated on request, from the given slot, the work periods and the current time in the
 * booking's zone, and is not stored by that. A cache reset empties the context.
 */
import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import { emptyStart, type BookingStart } from './bookingStart'
import { onCacheReset } from '@/core/caches/cacheResets'
import { isDayBefore } from '@/core/dates/calendar'
import type { WallClock } from '@/core/dates/clocks'
import { toZoneWallClock } from '@/core/dates/dates'
import { ATTENDEE_LOCATION, ATTENDEE_TYPE, USER_STATUS } from '@/core/codes'
import { Attendee } from '@/core/records/people/attendee'
import type { WorkPeriod } from '@/core/records/bookingForm'
import {
  calculateSelectedWorkPeriods,
  calculateTimeSlotUtil,
  periodEndTimeInTheFuture,
  type TimeSlot,
} from '@/core/dates/timeSlots'
import { useContactsStore } from '@/people/contactsStore'
import { useUserStore } from '@/people/userStore'
import { ianaZone } from '@/profile/ianaZone'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { useServerClockStore } from '@/session/serverClockStore'
import { useUserstatusStore } from '@/people/userstatusStore'
import {
  attendeeFromAttendeeData,
  attendeeFromContact,
  hostAttendance,
  type AttendeeData,
} from './attendees/attendeeData'

interface TimeSlotOptions {
  /** If null and no `bookingFormId` is given, the periods of the booking in progress are used. */
  workPeriods?: readonly WorkPeriod[] | null
  /**
   * A form given here also keeps the periods of the booking in progress out of the calculation.
   */
  bookingFormId?: number | null
  clamp?: { earliestStart?: Date | null; latestEnd?: Date | null }
}

/** The panel from which a booking started. */
const booking_form_slide_up_types = {
  BOOK_NEAR_SLIDE_UP: 'book-near-slide-up',
  MEET_WITH_SLIDE_UP: 'meet-slide-up',
  FILL_TIME_WITH_SLIDE_UP: 'fill-time-with-slide-up',
  MAIN_MENU_SLIDE_UP: 'main-menu-slide-up',
} as const

/** The booking in progress. Pages write what they know; the book page and the form read it. */
export const useNewReservationStore = defineStore('new-reservation', () => {
  // A shallow ref notices only that the whole object is replaced, so changes go into a copy that
  // is then assigned.
  const context = shallowRef(emptyStart())
  const expandedResourceTypeList = ref(false)

  /** The current wall-clock time in the booking's zone, which may differ from the device's. */
  const clock = computed(() =>
    toZoneWallClock(useServerClockStore().utcminute, ianaZone(context.value.timezone)),
  )

  // The attendees are always rebuilt from the two lists, so a value for them among the changes is
  // overwritten. People are added through requiredattendees or optionalattendees.
  function updateBookingFormContext(changes: Partial<BookingStart>): BookingStart {
    const next = { ...context.value, ...changes }
    // Has to run before the attendees are built, or the host would be missing from them.
    addHost(next)
    next.attendees = getAppointmentAttendeesByContacts([
      ...next.requiredattendees,
      ...next.optionalattendees,
    ])
    context.value = next
    return next
  }

  /** Adds the target user as host, unless there is one already. */
  function addHost(next: BookingStart) {
    const { timeSlot, requiredattendees } = next
    // An existing host is left untouched, so a later change of the time slot does not alter where
    // they attend.
    if (requiredattendees.some(({ attendeetype }) => attendeetype === ATTENDEE_TYPE.HOST)) return
    const start = timeSlot?.startTime
    // Looks only in the cache. Without a time slot, or without a status for its start, the host
    // counts as remote.
    const status = start && useUserstatusStore().getCache(start.getTime())
    const isThere = status?.status.includes(USER_STATUS.IN_OFFICE)
    const host = attendeeFromContact(useUserStore().targetUser, {
      ...hostAttendance,
      physicallocation: isThere ? ATTENDEE_LOCATION.PHYSICAL : ATTENDEE_LOCATION.REMOTE,
    })
    // A fresh list: the one given may belong to the caller.
    next.requiredattendees = [...requiredattendees, host]
  }

  function resetBookingFormContext() {
    context.value = emptyStart()
  }
  onCacheReset('new-reservation', resetBookingFormContext)

  function resetForceNewBookingForm() {
    // Bypasses updateBookingFormContext, so this neither adds a host nor rebuilds the attendees.
    context.value = { ...context.value, forceNewBookingForm: false }
  }

  // Turns entries into attendees in the same order, without removing duplicates. Without an
  // argument it takes the required and then the optional ones of the booking in progress.
  function getAppointmentAttendeesByContacts(
    entries: readonly AttendeeData[] = [
      ...context.value.requiredattendees,
      ...context.value.optionalattendees,
    ],
  ): Attendee[] {
    const { allContacts } = useContactsStore()
    return entries.map((entry) => {
      const email = entry.email ?? entry.user?.email
      // An address decides alone if there is one: when no contact has it, the id is not tried.
      // Addresses must match exactly, including upper and lower case.
      const contact = allContacts.find((person) =>
        email
          ? person.email === email || person.emails?.some((other) => other.email === email)
          : person.id === entry.userid,
      )
      // The entry is passed along with the contact, so that what it says of the attendance, such
      // as the attendee type, is kept.
      return new Attendee(
        contact ? attendeeFromContact(contact, entry) : attendeeFromAttendeeData(entry),
      )
    })
  }

  /** A new booking's initial time slot: from the form's work periods, when it has them. */
  function calculateTimeSlot(
    slot: TimeSlot | null = null,
    date: WallClock | null = null,
    now: WallClock | null = null,
    { workPeriods, bookingFormId, clamp }: TimeSlotOptions = {},
  ): TimeSlot {
    const { forms, timeIntervalResolution, startofday } = useSettingsStore()
    const moment = now ?? clock.value
    // A past day becomes the current moment: the 8th, asked for on the 9th, gives the 9th. Without
    // a date, the day stays null.
    const day = date && isDayBefore(date, moment) ? moment : date
    const form = bookingFormId ? forms.find(({ id }) => id === bookingFormId) : undefined
    // Null and undefined differ here: null without a form means the periods of the booking in
    // progress, while undefined means none.
    const given =
      workPeriods === null && !bookingFormId ? context.value.workPeriods : (workPeriods ?? [])
    // Periods that were given take precedence over those of the form. An unknown form, or one
    // without work periods enabled, adds none.
    const ofForm =
      !given?.length && form?.enableworkperiods
        ? defaultWorkPeriods(form.workperiods, slot, day ?? moment, moment)
        : []
    // The slot has already helped to choose the form's periods, so it is not passed along with
    // them. If the form yields none, for instance because its preselected periods are over, the
    // slot goes through as it came.
    return calculateTimeSlotUtil(ofForm.length ? null : slot, day, moment, {
      timeIntervalResolution,
      workPeriods: ofForm.length ? ofForm : given,
      formId: bookingFormId ?? context.value.bookingFormId,
      startOfDayStr: startofday,
      earliestStartTime: clamp?.earliestStart,
      latestEndTime: clamp?.latestEnd,
    })
  }

  // A slot set in the context wins. Otherwise it is calculated anew on each call and not kept, so
  // its start can move on with the clock.
  function timeSlotInProgress(): TimeSlot {
    const { timeSlot, bookingFormId, workPeriods } = context.value
    return (
      timeSlot ??
      calculateTimeSlot(null, null, null, { bookingFormId, workPeriods: workPeriods ?? [] })
    )
  }

  /** The initial fields of a new reservation. */
  function reservationDataFromContext() {
    // The times are wall-clock times in the booking's zone, so the zone goes with them. Without
    // one in the context, the account's is used.
    const { attendees, locations, timezone } = context.value
    const { startTime, endTime } = timeSlotInProgress()
    return {
      attendees,
      startdate: startTime,
      enddate: endTime,
      locations,
      timezone: timezone ?? useAuthkitStore().timezone,
    }
  }

  return {
    booking_form_slide_up_types,
    clock,
    bookingFormContext: computed(() => context.value),
    updateBookingFormContext,
    resetBookingFormContext,
    resetForceNewBookingForm,
    resetCache: resetBookingFormContext,
    reservationDataFromContext,
    getAppointmentAttendeesByContacts,
    calculateTimeSlot,

    /** Whether the list of resource types in the filters panel is expanded. */
    expandedResourceTypeList,
    updateResourceTypeListVisibility: (isExpanded: boolean) => {
      expandedResourceTypeList.value = isExpanded
    },
  }
})

/** A form's default periods: the preselected ones, else those of the slot, else the next one. */
function defaultWorkPeriods(
  periods: readonly WorkPeriod[],
  slot: TimeSlot | null,
  day: WallClock,
  now: WallClock,
) {
  // Judged by the end, so a period that has begun still counts until it is over.
  const isAhead = ({ endsat }: WorkPeriod) => periodEndTimeInTheFuture(endsat, day, now)
  const preselected = periods.filter(({ preselect }) => preselect)
  // If the preselected periods are all over, the result is empty. The form's other periods are not
  // tried instead.
  if (preselected.length) return preselected.filter(isAhead)
  if (slot) return calculateSelectedWorkPeriods(slot, periods)
  // Nothing is sorted here: the next period is the first in the form's own order that is not over.
  return periods.filter(isAhead).slice(0, 1)
}
