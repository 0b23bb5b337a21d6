/*
 * Splits the reservations of the selected day into computed lists by comparing their UTC times
 * with the server clock and their start with the working hours. The lists before, during and after
 * work share one base, meetings, which leaves out what is over, declined or personal. Previous and
 * personal reservations are picked from the whole day instead. The two fixed entries search
 * today's reservations, whichever day is selected. The predicates take the user as an argument and
 * are returned too, while the lists pass the current target user to them.
 */
import { computed } from 'vue'
import { isDayBefore, isSameDate } from '@/core/dates/calendar'
import type { WallClock } from '@/core/dates/clocks'
import { RESERVATION_TYPE_FLAGS } from '@/core/codes'
import { isPersonalResourceType } from '@/core/places/locationFields'
import type { ReservationOccurrence } from '@/core/records/reservation'
import { useUserStore } from '@/people/userStore'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useSettingsStore } from '@/profile/settingsStore'
import { useServerClockStore } from '@/session/serverClockStore'
import {
  hasTargetUserDeclined,
  isTargetUserHost,
  isTargetUserIsHostOrAttendee,
} from './attendeeRoles'

type Id = number | string
const { OPEN, PERMANENT } = RESERVATION_TYPE_FLAGS

interface Day {
  readonly selectedDate: WallClock
  /** Of the selected day, in order. */
  readonly reservations: readonly ReservationOccurrence[]
  /** Of today, while another day is selected. */
  readonly todaysReservations: readonly ReservationOccurrence[]
}

/** Sorts a day's reservations into what the home screen tells apart. */
export function daySections(day: Day) {
  // The day's properties are read inside each function and not destructured here, so that a
  // reactive object passed in keeps the lists up to date.
  const clock = useServerClockStore()

  // A start equal to now counts as started. Without a UTC start, a reservation has neither started
  // nor is it ahead.
  function hasStarted({ utcstartdate }: ReservationOccurrence) {
    return !!utcstartdate && utcstartdate <= clock.utcnow
  }

  function isAhead({ utcstartdate }: ReservationOccurrence) {
    return !!utcstartdate && utcstartdate > clock.utcnow
  }

  // An end equal to now counts as over, so a reservation from 10:00 to 11:00 is running at 10:00
  // but no longer at 11:00.
  function isNotOver({ utcenddate }: ReservationOccurrence) {
    return !!utcenddate && utcenddate > clock.utcnow
  }

  function isRunning(reservation: ReservationOccurrence) {
    return hasStarted(reservation) && isNotOver(reservation)
  }

  /** A desk, office or parking bay of one's own, or what takes none of one's time. */
  function isPersonalReservation(reservation: ReservationOccurrence, user?: Id): boolean {
    const { attendees, locations, reservationtype, showtimeasfree } = reservation
    // Has to come first: a declined reservation is not personal, even if it shows the time as
    // free.
    if (hasTargetUserDeclined(attendees, user)) return false
    if (showtimeasfree || reservationtype & PERMANENT) return true
    const isAlone = attendees.length === 1 && isTargetUserHost(attendees, user)
    const [place, ...others] = locations
    // Only a reservation with the user as sole attendee and host, at exactly one place and not
    // open, goes on to the check of the place's type.
    if (!isAlone || place === undefined || others.length || reservationtype & OPEN) return false
    // A location that is not in the cache has no types here, so its reservation counts as a
    // meeting.
    const types = useLocationInfoStore().getCachedLocation(place)?.resourcetypes ?? []
    return types.some((type) => isPersonalResourceType(type, useSettingsStore().resourceTypes))
  }

  /** A time such as "08:30:00" on the selected day. */
  function atTime(time: string) {
    // Needs hours, minutes and seconds: with one missing the result is NaN, and then a start is
    // neither before nor after it.
    const [hours = Number.NaN, minutes, seconds] = time.split(':').map(Number)
    // Changes a copy, since setHours would otherwise move the selected date itself. The result is
    // in milliseconds.
    return new Date(day.selectedDate).setHours(hours, minutes, seconds, 0)
  }

  // Personal reservations are left out here, which isWithinWork relies on: a desk booked from
  // 07:00 still counts as within work when the day starts at 08:30.
  function isBeforeStartTimeReservation(
    reservation: ReservationOccurrence,
    startOfDay: string,
    user?: Id,
  ): boolean {
    const { utcstartdate, attendees } = reservation
    return (
      !!utcstartdate &&
      utcstartdate.getTime() < atTime(startOfDay) &&
      isTargetUserIsHostOrAttendee(attendees, user) &&
      !isPersonalReservation(reservation, user)
    )
  }

  // A start exactly at the end of work is already after it. Unlike the check for the start of the
  // day, this one includes personal reservations.
  function isAfterEndTimeReservation(
    { utcstartdate, attendees }: ReservationOccurrence,
    endOfDay: string,
    user?: Id,
  ): boolean {
    return (
      !!utcstartdate &&
      utcstartdate.getTime() >= atTime(endOfDay) &&
      isTargetUserIsHostOrAttendee(attendees, user)
    )
  }

  // Defined by what it is not, so a reservation without a UTC start counts as within work. Only
  // the start matters: a meeting may end after work.
  function isWithinWork(
    reservation: ReservationOccurrence,
    startOfDay: string,
    endOfDay: string,
    user?: Id,
  ) {
    return (
      isTargetUserIsHostOrAttendee(reservation.attendees, user) &&
      !isBeforeStartTimeReservation(reservation, startOfDay, user) &&
      !isAfterEndTimeReservation(reservation, endOfDay, user)
    )
  }

  function isPreviousReservation(
    { utcenddate, attendees }: ReservationOccurrence,
    user?: Id,
  ): boolean {
    return (
      !!utcenddate &&
      utcenddate < clock.utcnow &&
      isTargetUserIsHostOrAttendee(attendees, user) &&
      !hasTargetUserDeclined(attendees, user)
    )
  }

  // The isPersonal flag chooses which kind is asked for. Personal reservations are current only
  // while today is the selected day.
  function isCurrentReservation(
    reservation: ReservationOccurrence,
    startOfDay: string,
    endOfDay: string,
    isPersonal: boolean,
    user?: Id,
  ): boolean {
    return (
      isRunning(reservation) &&
      isPersonalReservation(reservation, user) === isPersonal &&
      isWithinWork(reservation, startOfDay, endOfDay, user) &&
      (!isPersonal || isSameDate(clock.now, day.selectedDate))
    )
  }

  function isUpComingReservation(
    reservation: ReservationOccurrence,
    startOfDay: string,
    endOfDay: string,
    user?: Id,
  ): boolean {
    // On a later day the clock is not asked, so a reservation that runs already and reaches into
    // that day still counts as upcoming there.
    const isLaterDay = isDayBefore(clock.now, day.selectedDate)
    return (
      !!reservation.utcstartdate &&
      (isLaterDay || isAhead(reservation)) &&
      isWithinWork(reservation, startOfDay, endOfDay, user) &&
      !isCurrentReservation(reservation, startOfDay, endOfDay, isLaterDay, user)
    )
  }

  function isFixedActiveReservation(reservation: ReservationOccurrence, user?: Id): boolean {
    return (
      isRunning(reservation) &&
      isTargetUserIsHostOrAttendee(reservation.attendees, user) &&
      !isPersonalReservation(reservation, user)
    )
  }

  /** Its preparation or its check-in has begun, but not the reservation itself. */
  function isFixedNextReservation(reservation: ReservationOccurrence, user?: Id): boolean {
    const { utcstartdate, custompreparationtime, checkinenabled, utcearliestcheckin } = reservation
    if (!utcstartdate || !isAhead(reservation)) return false
    // The preparation time is in minutes. With a start at 10:00 and 15 minutes of preparation,
    // this is 09:45, and the reservation is next from then until 10:00.
    const preparation = utcstartdate.getTime() - custompreparationtime * 60_000
    const hasBegun =
      (custompreparationtime !== 0 && preparation <= clock.utcnow.getTime()) ||
      (checkinenabled && !!utcearliestcheckin && utcearliestcheckin <= clock.utcnow)
    return hasBegun && !isPersonalReservation(reservation, user)
  }

  const target = computed(() => useUserStore().targetUserId)
  const isDeclined = ({ attendees }: ReservationOccurrence) =>
    hasTargetUserDeclined(attendees, target.value)
  const isPersonal = (reservation: ReservationOccurrence) =>
    isPersonalReservation(reservation, target.value)

  /** Neither over nor declined. */
  const pending = computed(() =>
    day.reservations.filter((each) => isNotOver(each) && !isDeclined(each)),
  )
  // Declined reservations are not personal by isPersonalReservation, so they would show up here if
  // pending had not removed them first.
  const meetings = computed(() => pending.value.filter((each) => !isPersonal(each)))
  /** Looks no further than the first one, since this is asked with every tick of the clock. */
  const findToday = (fits: typeof isFixedActiveReservation) =>
    computed(() =>
      (isSameDate(clock.now, day.selectedDate) ? day.reservations : day.todaysReservations).find(
        (each) => fits(each, target.value) && !isDeclined(each),
      ),
    )

  return {
    isPersonalReservation,
    isBeforeStartTimeReservation,
    isAfterEndTimeReservation,
    isPreviousReservation,
    isCurrentReservation,
    isUpComingReservation,
    isFixedActiveReservation,
    isFixedNextReservation,

    previousReservations: computed(() =>
      day.reservations.filter((each) => isPreviousReservation(each, target.value)),
    ),
    beforeStartTimeReservations: computed(() => {
      const { startofday } = useSettingsStore()
      return meetings.value.filter((each) =>
        isBeforeStartTimeReservation(each, startofday, target.value),
      )
    }),
    currentReservations: computed(() => {
      const { startofday, endofday } = useSettingsStore()
      // Passes false, since meetings holds no personal reservations.
      return meetings.value.filter((each) =>
        isCurrentReservation(each, startofday, endofday, false, target.value),
      )
    }),
    /** Personal ones. */
    ongoingReservations: computed(() =>
      day.reservations.filter(
        (each) => !!each.utcenddate && each.utcenddate >= clock.utcnow && isPersonal(each),
      ),
    ),
    upComingReservations: computed(() => {
      const { startofday, endofday } = useSettingsStore()
      return meetings.value.filter((each) =>
        isUpComingReservation(each, startofday, endofday, target.value),
      )
    }),
    afterEndTimeReservations: computed(() => {
      const { endofday } = useSettingsStore()
      return meetings.value.filter((each) =>
        isAfterEndTimeReservation(each, endofday, target.value),
      )
    }),
    /** What runs now, whatever day is selected. */
    fixedActiveReservation: findToday(isFixedActiveReservation),
    fixedNextReservation: findToday(isFixedNextReservation),
  }
}
