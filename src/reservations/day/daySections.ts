import { computed, toRaw } from 'vue'
import { isSameDate } from '@/core/dates/calendar'
import type { WallClock } from '@/core/dates/clocks'
import { RESERVATION_TYPE_FLAGS } from '@/core/codes'
import { isPersonalResourceType } from '@/core/places/locationFields'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { useUserStore } from '@/people/userStore'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useServerClockStore } from '@/session/serverClockStore'
import {
  hasTargetUserDeclined,
  isTargetUserHost,
  isTargetUserIsHostOrAttendee,
} from '../attendees/attendeeRoles'
import { freeGaps } from './freeGaps'

type Id = number | string
type Reservations = readonly ReservationOccurrence[]
const { OPEN, PERMANENT } = RESERVATION_TYPE_FLAGS

interface Day {
  readonly selectedDate: WallClock
  /** The selected day's reservations, sorted. */
  readonly reservations: Reservations
  /** Today's reservations, used while another day is selected. */
  readonly todaysReservations: Reservations
  /** Changes after each response. Depending on it avoids tracking every field of every record. */
  readonly answer: unknown
}

/** Sorts a day's reservations into the agenda's sections. */
export function daySections(day: Day) {
  const clock = useServerClockStore()
  const target = computed(() => useUserStore().targetUserId)

  /** The user's own desk, office or parking bay, or any permanent or show-as-free reservation. */
  function isPersonalReservation(reservation: ReservationOccurrence, user?: Id): boolean {
    const { attendees, locations, reservationtype, showtimeasfree } = reservation
    if (hasTargetUserDeclined(attendees, user)) return false
    if (showtimeasfree || reservationtype & PERMANENT) return true
    const isAlone = attendees.length === 1 && isTargetUserHost(attendees, user)
    const [place, ...others] = locations
    if (!isAlone || place === undefined || others.length || reservationtype & OPEN) return false
    const known = useLocationInfoStore().getCachedLocation(place)
    // Until the place has loaded, assume a desk: most one-person reservations are.
    if (!known) return true
    const { resourceTypes } = useSettingsStore()
    return (known.resourcetypes ?? []).some((type) => isPersonalResourceType(type, resourceTypes))
  }

  function isPreviousReservation(
    { utcstartdate, utcenddate, terminated, attendees }: ReservationOccurrence,
    user?: Id,
  ): boolean {
    // A terminated reservation's end may be later in the current minute.
    const hasEndedEarly = terminated && !!utcstartdate && utcstartdate <= clock.utcminute
    return (
      !!utcenddate &&
      (utcenddate <= clock.utcminute || hasEndedEarly) &&
      isTargetUserIsHostOrAttendee(attendees, user) &&
      !hasTargetUserDeclined(attendees, user)
    )
  }

  /** The timestamp of a time such as "08:30:00" on the selected day. */
  function atTime(time: string) {
    const [hours = Number.NaN, minutes, seconds] = time.split(':').map(Number)
    return new Date(day.selectedDate).setHours(hours, minutes, seconds, 0)
  }
  const startOfWork = computed(() => atTime(useSettingsStore().startofday))
  const endOfWork = computed(() => atTime(useSettingsStore().endofday))

  function sectionOf(reservation: ReservationOccurrence) {
    const user = target.value
    if (isPreviousReservation(reservation, user)) return 'previous'
    const { attendees, utcstartdate, utcenddate } = reservation
    if (!utcstartdate || !utcenddate || utcenddate <= clock.utcminute) return undefined
    if (isPersonalReservation(reservation, user)) return 'ongoing'
    if (!isTargetUserIsHostOrAttendee(attendees, user) || hasTargetUserDeclined(attendees, user))
      return undefined
    if (utcstartdate.getTime() < startOfWork.value) return 'before'
    if (utcstartdate.getTime() >= endOfWork.value) return 'after'
    return utcstartdate <= clock.utcminute ? 'current' : 'upcoming'
  }

  const sections = computed(() => {
    void day.answer
    const lists: Record<NonNullable<ReturnType<typeof sectionOf>>, ReservationOccurrence[]> = {
      previous: [],
      before: [],
      current: [],
      ongoing: [],
      upcoming: [],
      after: [],
    }
    for (const reservation of day.reservations) {
      const section = sectionOf(toRaw(reservation))
      if (section) lists[section].push(reservation)
    }
    return lists
  })

  /** Returns the same array while its items are unchanged, so watchers don't fire every minute. */
  function listOf(section: keyof typeof sections.value) {
    return computed((former?: Reservations): Reservations => {
      const list = sections.value[section]
      const isSame = former?.length === list.length && list.every((each, at) => each === former[at])
      return isSame ? former : list
    })
  }

  /** The first of the user's meetings today that matches `fits`. */
  function findToday(fits: (reservation: ReservationOccurrence) => boolean) {
    return computed(() => {
      void day.answer
      const isToday = isSameDate(clock.today_r_24h, day.selectedDate)
      return (isToday ? day.reservations : day.todaysReservations).find((reservation) => {
        const { attendees, terminated } = toRaw(reservation)
        return (
          !terminated &&
          fits(toRaw(reservation)) &&
          isTargetUserIsHostOrAttendee(attendees, target.value) &&
          !hasTargetUserDeclined(attendees, target.value) &&
          !isPersonalReservation(toRaw(reservation), target.value)
        )
      })
    })
  }

  return {
    isPersonalReservation,
    isPreviousReservation,
    endOfWork,
    previousReservations: listOf('previous'),
    beforeStartTimeReservations: listOf('before'),
    currentReservations: listOf('current'),
    /** Personal reservations that haven't ended. */
    ongoingReservations: listOf('ongoing'),
    upComingReservations: listOf('upcoming'),
    afterEndTimeReservations: listOf('after'),
    /** The meeting in progress, whichever day is selected. */
    fixedActiveReservation: findToday(
      ({ utcstartdate, utcenddate }) =>
        !!utcstartdate &&
        !!utcenddate &&
        utcstartdate <= clock.utcminute &&
        utcenddate > clock.utcminute,
    ),
    /** The first meeting that hasn't started, but whose preparation or check-in has. */
    fixedNextReservation: findToday(
      (reservation) =>
        !!reservation.utcstartdate &&
        reservation.utcstartdate > clock.utcminute &&
        preparationStart(reservation) <= clock.utcminute.getTime(),
    ),
    /** The free gaps around the upcoming reservations, until the end of the working day. */
    freeTime: computed(() => {
      const { before, current, upcoming } = sections.value
      return freeGaps(upcoming.map(toRaw), {
        busy: [...before, ...current].map(toRaw),
        isRunning: current.length > 0,
        endOfDay: endOfWork.value,
        step: useSettingsStore().timeIntervalResolution,
      })
    }),
  }
}

/** When a reservation's preparation or its check-in begins, whichever comes first. */
export function preparationStart({
  utcstartdate,
  custompreparationtime,
  checkinenabled,
  utcearliestcheckin,
}: ReservationOccurrence): number {
  const preparation = custompreparationtime
    ? (utcstartdate?.getTime() ?? Number.NaN) - custompreparationtime * 60_000
    : Infinity
  const checkIn = (checkinenabled && utcearliestcheckin?.getTime()) || Infinity
  return Math.min(preparation, checkIn)
}
