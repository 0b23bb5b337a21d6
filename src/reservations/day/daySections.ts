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
  /** Of the selected day, in order. */
  readonly reservations: Reservations
  /** Of today, while another day is selected. */
  readonly todaysReservations: Reservations
  /** Another one after each answer: what it has changed is looked at without watching every field. */
  readonly answer: unknown
}

/** Sorts a day's reservations into what the home screen tells apart. */
export function daySections(day: Day) {
  const clock = useServerClockStore()
  const target = computed(() => useUserStore().targetUserId)

  /** A desk, office or parking bay of one's own, or what takes none of one's time. */
  function isPersonalReservation(reservation: ReservationOccurrence, user?: Id): boolean {
    const { attendees, locations, reservationtype, showtimeasfree } = reservation
    if (hasTargetUserDeclined(attendees, user)) return false
    if (showtimeasfree || reservationtype & PERMANENT) return true
    const isAlone = attendees.length === 1 && isTargetUserHost(attendees, user)
    const [place, ...others] = locations
    if (!isAlone || place === undefined || others.length || reservationtype & OPEN) return false
    const known = useLocationInfoStore().getCachedLocation(place)
    // Until the place has been read: whoever is alone mostly has a desk.
    if (!known) return true
    const { resourceTypes } = useSettingsStore()
    return (known.resourcetypes ?? []).some((type) => isPersonalResourceType(type, resourceTypes))
  }

  function isPreviousReservation(
    { utcstartdate, utcenddate, terminated, attendees }: ReservationOccurrence,
    user?: Id,
  ): boolean {
    // What was ended early may have been so within this minute.
    const hasEndedEarly = terminated && !!utcstartdate && utcstartdate <= clock.utcminute
    return (
      !!utcenddate &&
      (utcenddate <= clock.utcminute || hasEndedEarly) &&
      isTargetUserIsHostOrAttendee(attendees, user) &&
      !hasTargetUserDeclined(attendees, user)
    )
  }

  /** When a time such as "08:30:00" is on the selected day. */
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

  /** The former list stays as long as it holds, so that nobody is told of a change every minute. */
  function listOf(section: keyof typeof sections.value) {
    return computed((former?: Reservations): Reservations => {
      const list = sections.value[section]
      const isSame = former?.length === list.length && list.every((each, at) => each === former[at])
      return isSame ? former : list
    })
  }

  /** A meeting of today; looks no further than the first one. */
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
    /** Personal ones. */
    ongoingReservations: listOf('ongoing'),
    upComingReservations: listOf('upcoming'),
    afterEndTimeReservations: listOf('after'),
    /** What runs now, whatever day is selected. */
    fixedActiveReservation: findToday(
      ({ utcstartdate, utcenddate }) =>
        !!utcstartdate &&
        !!utcenddate &&
        utcstartdate <= clock.utcminute &&
        utcenddate > clock.utcminute,
    ),
    /** Its preparation or its check-in has begun, but not the reservation itself. */
    fixedNextReservation: findToday(
      (reservation) =>
        !!reservation.utcstartdate &&
        reservation.utcstartdate > clock.utcminute &&
        preparationStart(reservation) <= clock.utcminute.getTime(),
    ),
    /** Between what is to come, until the end of work. */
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
