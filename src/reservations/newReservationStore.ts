import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import { DEFAULT_BOOKING_FORM_CONTEXT, type BookingFormContext } from './bookingFormContext'
import { onCacheReset } from '@/core/caches/cacheResets'
import { isDayBefore } from '@/core/dates/calendar'
import type { WallClock } from '@/core/dates/clocks'
import {
  ATTENDEE_LOCATION,
  ATTENDEE_RESPONSE_TYPE,
  ATTENDEE_SPECIFIED_LOCATION,
  ATTENDEE_TYPE,
  USER_STATUS,
} from '@/core/codes'
import { localAsUtc, zonedWallClockToUtc } from '@/core/dates/dates'
import { Attendee, type AttendeeRecord } from '@/core/records/attendee'
import type { WorkPeriod } from '@/core/records/bookingForm'
import {
  reservationToJSON,
  toTrackedReservation,
  type ReservationOccurrence,
} from '@/core/records/reservation'
import { isEqual } from '@/core/text/isEqual'
import { User, type UserRecord } from '@/core/records/user'
import {
  calculateSelectedWorkPeriods,
  calculateTimeSlotUtil,
  periodEndTimeInTheFuture,
  type TimeSlot,
} from '@/core/dates/timeSlots'
import { useContactsStore } from '@/people/contactsStore'
import { useUserStore } from '@/people/userStore'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useServiceInfoStore } from '@/places/serviceInfoStore'
import { useSettingsStore } from '@/profile/settingsStore'
import { useAuthkitStore } from '@/session/authkitStore'
import { useUserstatusStore } from '@/people/userstatusStore'
import { parseAttendee } from './parseAttendee'

/** An attendee as searches and scripts write one, with the address beside the person. */
type AttendeeData = AttendeeRecord & Pick<UserRecord, 'email' | 'name'>

interface TimeSlotOptions {
  /** With null and without a form, those of the booking in progress count. */
  workPeriods?: readonly WorkPeriod[] | null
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

/** The booking in progress. Pages write what they know of it; the book page and the form go on from there. */
export const useNewReservationStore = defineStore('new-reservation', () => {
  const context = shallowRef(emptyContext())
  const expandedResourceTypeList = ref(false)

  function updateBookingFormContext(changes: Partial<BookingFormContext>): BookingFormContext {
    const next = { ...context.value, ...changes }
    next.startDate = next.timeSlot?.startTime ?? null
    next.endDate = next.timeSlot?.endTime ?? null
    if (!next.edit) addHost(next)
    next.attendees = getAppointmentAttendeesByContacts([
      ...(next.requiredattendees ?? []),
      ...(next.optionalattendees ?? []),
    ])
    context.value = next
    return next
  }

  /** The person one acts for, in the lists that have no host yet. */
  function addHost(next: BookingFormContext) {
    const status = next.startDate && useUserstatusStore().getCache(next.startDate.getTime())
    const isThere = status?.status.includes(USER_STATUS.IN_OFFICE)
    const host = attendeeFromContact(useUserStore().targetUser, {
      ...hostAttendance,
      physicallocation: isThere ? ATTENDEE_LOCATION.PHYSICAL : ATTENDEE_LOCATION.REMOTE,
    })
    const { requiredattendees, hosts } = next
    // Fresh lists: those given may belong to the caller.
    if (requiredattendees?.every(({ attendeetype }) => attendeetype !== ATTENDEE_TYPE.HOST))
      next.requiredattendees = [...requiredattendees, host]
    if (hosts?.length === 0) next.hosts = [host]
  }

  function resetBookingFormContext() {
    context.value = emptyContext()
  }
  onCacheReset('new-reservation', resetBookingFormContext)

  function resetForceNewBookingForm() {
    context.value = { ...context.value, forceNewBookingForm: false }
  }

  function getAppointmentAttendeesByContacts(
    entries: readonly AttendeeData[] = [
      ...context.value.requiredattendees,
      ...context.value.optionalattendees,
    ],
  ): Attendee[] {
    const { allContacts } = useContactsStore()
    return entries.map((entry) => {
      const email = entry.email ?? entry.user?.email
      const contact = allContacts.find((person) =>
        email
          ? person.email === email || person.emails?.some((other) => other.email === email)
          : person.id === entry.userid,
      )
      return new Attendee(
        contact ? attendeeFromContact(contact, entry) : attendeeFromAttendeeData(entry),
      )
    })
  }

  /** The time that a new booking starts out with: from the form's work periods, when it has them. */
  function calculateTimeSlot(
    slot: TimeSlot | null = null,
    date: WallClock | null = null,
    now: WallClock | null = null,
    { workPeriods, bookingFormId, clamp }: TimeSlotOptions = {},
  ): TimeSlot {
    const { forms, timeIntervalResolution, startofday } = useSettingsStore()
    const moment = now ?? new Date()
    const day = date && isDayBefore(date, new Date()) ? moment : date
    const form = bookingFormId ? forms.find(({ id }) => id === bookingFormId) : undefined
    const given =
      workPeriods === null && !bookingFormId ? context.value.workPeriods : (workPeriods ?? [])
    const ofForm =
      !given?.length && form?.enableworkperiods
        ? defaultWorkPeriods(form.workperiods, slot, day ?? new Date(), moment)
        : []
    return calculateTimeSlotUtil(ofForm.length ? null : slot, day, now, {
      timeIntervalResolution,
      workPeriods: ofForm.length ? ofForm : given,
      formId: bookingFormId ?? context.value.bookingFormId,
      startOfDayStr: startofday,
      earliestStartTime: clamp?.earliestStart,
      latestEndTime: clamp?.latestEnd,
    })
  }

  function timeSlotInProgress(): TimeSlot {
    const { timeSlot, bookingFormId, workPeriods } = context.value
    return (
      timeSlot ??
      calculateTimeSlot(null, null, null, { bookingFormId, workPeriods: workPeriods ?? [] })
    )
  }

  /** What a new reservation is made from. */
  function reservationDataFromContext() {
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

  /** A new reservation like the copied one, at the time of the booking in progress. */
  async function pasteReservationFromClipboard(keepTimes = false): Promise<ReservationOccurrence> {
    const { clipboard } = context.value
    if (!clipboard) throw new Error('No reservation was copied')
    const { fields } = useSettingsStore()
    // A copy: the clipboard can be pasted again.
    const reservation = toTrackedReservation(
      {
        ...reservationToJSON(clipboard),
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
    if (!keepTimes) moveToSlot(reservation, timeSlotInProgress())
    for (const order of reservation.orders) {
      if (order.link === COPIED_LINK) order.link = OWN_LINK
      delete order.servingtimedate
      delete order.utcservingtimedate
      for (const item of order.orderitems) item.serviceorderitemid = 0
    }
    reservation.attendees = await pastedAttendees(clipboard.attendees)
    return reservation
  }

  /** Everyone is asked anew, and whoever pastes is the host. */
  async function pastedAttendees(copied: readonly Attendee[]) {
    const { targetUser } = useUserStore()
    const ids = copied.flatMap(({ userid }) => userid ?? [])
    const contacts = await useContactsStore().getContactsByIds(ids)
    const attendees = copied.map(
      ({ locationid, physicallocation, userid, collabgroups, directassign }) => {
        const isHost = isEqual(userid, targetUser.id)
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
    if (attendees.some(({ isHost }) => isHost)) return attendees
    const host = { userid: targetUser.id ?? undefined, ...hostAttendance }
    return [...attendees, new Attendee(parseAttendee(host, [targetUser]))]
  }

  type Minutes = 'preparationTime' | 'cleanupTime'

  /** The most that one of the reservation's places or services takes. */
  async function requiredMinutes(reservation: ReservationOccurrence, name: Minutes) {
    const { loadById } = useLocationInfoStore()
    const locations = await Promise.all(reservation.locations.map(loadById))
    const services = reservation.services.length ? await useServiceInfoStore().getServices() : null
    const taken = [...locations, ...reservation.services.map((id) => services?.[id])]
    return Math.max(0, ...taken.map((record) => record?.[name] ?? 0))
  }

  return {
    booking_form_slide_up_types,
    bookingFormContext: computed(() => context.value),
    updateBookingFormContext,
    resetBookingFormContext,
    resetForceNewBookingForm,
    resetCache: resetBookingFormContext,
    reservationDataFromContext,
    getAppointmentAttendeesByContacts,
    calculateTimeSlot,
    pasteReservationFromClipboard,

    getMaxPreparationTime: async (reservation: ReservationOccurrence) =>
      Math.max(
        reservation.custompreparationtime,
        await requiredMinutes(reservation, 'preparationTime'),
      ),
    getMinPreparationTime: (reservation: ReservationOccurrence) =>
      requiredMinutes(reservation, 'preparationTime'),
    getMaxCleanupTime: async (reservation: ReservationOccurrence) =>
      Math.max(reservation.customcleanuptime, await requiredMinutes(reservation, 'cleanupTime')),
    getMinCleanupTime: (reservation: ReservationOccurrence) =>
      requiredMinutes(reservation, 'cleanupTime'),

    /** The list of resource types in the booking menu is open. */
    expandedResourceTypeList,
    updateResourceTypeListVisibility: (isExpanded: boolean) => {
      expandedResourceTypeList.value = isExpanded
    },
  }
})

/** How an order belongs to its reservation. */
const COPIED_LINK = 3
const OWN_LINK = 1

const hostAttendance = {
  attendeetype: ATTENDEE_TYPE.HOST,
  physicallocation: ATTENDEE_LOCATION.PHYSICAL,
  locationid: ATTENDEE_SPECIFIED_LOCATION.UNSPECIFIED,
  newestresponsetype: ATTENDEE_RESPONSE_TYPE.NONE,
  collabgroups: [],
  directassign: true,
}

function emptyContext(): BookingFormContext {
  return structuredClone(DEFAULT_BOOKING_FORM_CONTEXT)
}

function attendeeFromContact(
  contact: UserRecord & { userid?: number },
  attendance: AttendeeRecord,
): AttendeeRecord {
  const { name, emails, numbers, number, email, id, organisationid } = contact
  const { profilepic, groups, delegateFor, delegateTo, resourceid } = contact
  return {
    ...withDefaults(attendance),
    userid: id ?? contact.userid,
    user: new User({
      name,
      emails,
      numbers,
      number,
      email,
      id,
      organisationid,
      profilepic,
      groups,
      delegateFor,
      delegateTo,
      resourceid,
    }),
  }
}

function attendeeFromAttendeeData({ user, name, email, ...entry }: AttendeeData): AttendeeRecord {
  return {
    ...withDefaults(entry),
    user: new User({ name: name ?? user?.name, email: email ?? user?.email }),
  }
}

function withDefaults(attendance: AttendeeRecord): AttendeeRecord {
  return {
    ...attendance,
    selected: true,
    physicallocation: attendance.physicallocation ?? ATTENDEE_LOCATION.PHYSICAL,
    locationid: attendance.locationid ?? ATTENDEE_SPECIFIED_LOCATION.UNSPECIFIED,
  }
}

/** The periods that a form takes by itself: the preselected ones, else those of the slot, else the next. */
function defaultWorkPeriods(
  periods: readonly WorkPeriod[],
  slot: TimeSlot | null,
  day: WallClock,
  now: WallClock,
) {
  const isAhead = ({ endsat }: WorkPeriod) => periodEndTimeInTheFuture(endsat, day, now)
  const preselected = periods.filter(({ preselect }) => preselect)
  if (preselected.length) return preselected.filter(isAhead)
  if (slot) return calculateSelectedWorkPeriods(slot, periods)
  return periods.filter(isAhead).slice(0, 1)
}

/** Keeps how long the reservation takes, as far as the slot reaches. */
function moveToSlot(reservation: ReservationOccurrence, { startTime, endTime }: TimeSlot) {
  if (!startTime || !endTime) return
  const minutes = minutesBetween(reservation.startdate, reservation.enddate)
  const start = new Date(startTime)
  const end =
    minutes > minutesBetween(startTime, endTime)
      ? new Date(endTime)
      : new Date(new Date(start).setMinutes(start.getMinutes() + minutes))
  const zone =
    useSettingsStore().tz_map[reservation.timezone ?? ''] ?? useAuthkitStore().device_tz_iana
  reservation.startdate = start
  reservation.enddate = end
  reservation.utcstartdate = zonedWallClockToUtc(start, zone)
  reservation.utcenddate = zonedWallClockToUtc(end, zone)
}

/** By the clock, whatever the device's own clock does that night. */
function minutesBetween(start: WallClock, end: WallClock) {
  return (localAsUtc(end) - localAsUtc(start)) / 60_000
}
