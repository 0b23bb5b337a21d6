import { defineStore } from 'pinia'
import { computed, reactive, shallowReactive, shallowRef, toRaw, watch } from 'vue'
import { isSameDate } from '@/core/dates/calendar'
import type { WallClock } from '@/core/dates/clocks'
import { RESERVATION_TYPE_FLAGS } from '@/core/codes'
import { inSlices } from '@/core/inSlices'
import { updateTrackedReservationsArray } from '@/core/records/reservations/mergeReservations'
import { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { useUserStore } from '@/people/userStore'
import { useLocationInfoStore } from '@/places/locationInfoStore'
import { useUserProfileStore } from '@/profile/userProfileStore'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { useIntlStore } from '@/session/intlStore'
import { useServerClockStore } from '@/session/serverClockStore'
import {
  hasTargetUserDeclined,
  isAttendeeRemote,
  isAttendingSpeceficLocation,
  isTargetUserHost,
  isTargetUserIsAttendee,
  isTargetUserIsHostOrAttendee,
  selectAttendeeById,
} from '../attendees/attendeeRoles'
import { daySections } from './daySections'
import { directionsTo } from '../directionsTo'
import { useHeaderDateManagerStore } from './headerDateManagerStore'
import { getLocationHierarchy as hierarchyAmong } from '../locationHierarchy'
import { readOwnDay } from './readOwnDay'
import { sortReservations } from './sortReservations'

/** The reservations of the selected day. */
export const useAgendaStore = defineStore('agenda', () => {
  const day: ReservationOccurrence[] = reactive([])
  /** Only kept up while another day is selected. */
  const today: ReservationOccurrence[] = reactive([])
  const shownDate = shallowRef<WallClock>()
  const openedReservation = shallowRef(new ReservationOccurrence())
  const isLoading = shallowRef(false)
  /** An answer that serves the first load. */
  let ahead:
    { date: WallClock; person?: number; reservations: Promise<ReservationOccurrence[]> } | undefined
  /** A load that the page joins when it comes. */
  let first:
    { date: WallClock; person?: number; load: Promise<ReservationOccurrence[]> } | undefined
  let lastLoad = 0
  let lastMerged = 0
  const answers = shallowRef(0)

  const target = computed(() => useUserStore().targetUserId)
  const selectedDate = computed(() => useHeaderDateManagerStore().selectedDate)
  const isCurrentDate = computed(() =>
    isSameDate(useServerClockStore().today_r_24h, selectedDate.value),
  )

  // Nobody is shown the reservations of whoever was here before.
  watch(
    target,
    () => {
      day.length = 0
      today.length = 0
      shownDate.value = undefined
      setOpenedReservation()
    },
    { flush: 'sync' },
  )

  function setOpenedReservation(reservation = new ReservationOccurrence()) {
    openedReservation.value = reservation
  }

  /**
   * Reads the selected day, and after it today when that is another one. The records show the clock
   * of the device beside the code of their own zone: to edit one, read it by itself first.
   */
  async function loadReservationOccurrences() {
    const begun = first
    first = undefined
    const isWanted =
      begun && isSameDate(begun.date, selectedDate.value) && begun.person === target.value
    return isWanted ? begun.load : load()
  }

  /** Begins the first load before there is a page, which then shows the day from its first frame on. */
  function loadAhead() {
    first = { date: selectedDate.value, person: target.value, load: load() }
    first.load.catch(() => {})
  }

  async function load() {
    const mine = ++lastLoad
    const date = selectedDate.value
    const person = target.value
    const otherDay = isCurrentDate.value ? undefined : useServerClockStore().today_r_24h
    const isStale = () =>
      mine < lastMerged || !isSameDate(date, selectedDate.value) || person !== target.value

    isLoading.value = true
    try {
      const reservations = await readDay(date)
      if (isStale()) return day
      lastMerged = mine
      await merge(day, reservations, isStale)
      if (isStale()) return day
      shownDate.value = date
      setOpenedReservation(findListed(openedReservation.value))
      loadPlaces()

      const others = otherDay && (await readDay(otherDay))
      if (others) await merge(today, others, isStale)
      return day
    } finally {
      if (mine === lastLoad) isLoading.value = false
    }
  }

  /** Asks for a day that will be shown in a moment. */
  function readAhead(date = selectedDate.value) {
    const reservations = readOwnDay(date)
    reservations.catch(() => {})
    // At the start there is nobody yet to act for.
    ahead = { date, person: target.value ?? useAuthkitStore().userid, reservations }
  }

  async function readDay(date: WallClock) {
    const asked = ahead
    ahead = undefined
    const isWanted = asked && isSameDate(asked.date, date) && asked.person === target.value
    return isWanted ? asked.reservations.catch(() => readOwnDay(date)) : readOwnDay(date)
  }

  /** Records that stay keep their identity, so that only what has changed is drawn again. */
  async function merge(
    list: ReservationOccurrence[],
    fresh: readonly ReservationOccurrence[],
    isStale: () => boolean,
  ) {
    const former = new Map(toRaw(list).map((reservation) => [listKey(reservation), reservation]))
    const merged = await inSlices(fresh, (reservation) => {
      // A later answer has begun to be merged, and must not be overwritten.
      if (isStale()) return []
      const key = listKey(reservation)
      const known = former.get(key)
      if (!known) return [toRaw(reservation)]
      former.delete(key)
      const entry = [known]
      updateTrackedReservationsArray(entry, [reservation])
      return entry
    })
    if (isStale()) return
    const sorted = sortReservations(merged.flat())
    const shown = toRaw(list)
    if (sorted.length !== shown.length || sorted.some((entry, index) => entry !== shown[index]))
      list.splice(0, list.length, ...sorted)
    answers.value++
  }

  const reservationLocationIds = computed(() => [
    ...new Set(day.flatMap(({ locations }) => locations)),
  ])

  /** Places with all that is to be known of where they are. */
  const placesRead = shallowReactive(new Set<number>())

  /** Pages name the places, and a desk of one's own is told by its kind. */
  function loadPlaces() {
    const { loadAllParents } = useLocationInfoStore()
    for (const id of reservationLocationIds.value) {
      loadAllParents(id)
        .catch(console.error)
        .finally(() => placesRead.add(id))
    }
  }

  function getReservationById(id: string) {
    return day.find((reservation) => reservation.id === id)
  }

  function findListed(reservation: ReservationOccurrence) {
    const key = listKey(reservation)
    return day.find((other) => listKey(other) === key) ?? getReservationById(reservation.id)
  }

  function getPrevReservation(reservation: ReservationOccurrence): ReservationOccurrence {
    const listed = findListed(reservation)
    return (listed && day[day.indexOf(listed) - 1]) ?? new ReservationOccurrence()
  }

  function getCachedLocationInfo(id: number | string) {
    return useLocationInfoStore().getCachedLocation(id)
  }

  /** Nothing for a place that hasn't been read yet. */
  function hierarchyOf(locationid: number | undefined) {
    const place = locationid && getCachedLocationInfo(locationid)
    if (!place) return {}
    const above = (place.pids ?? []).flatMap((id) => getCachedLocationInfo(id) ?? [])
    return hierarchyAmong({ locationid }, [place, ...above])
  }

  /** Where the person one acts for goes: the place they have chosen, else the first one. */
  function getLocationHierarchy({ attendees, locations }: ReservationOccurrence) {
    const { locationid } = selectAttendeeById(attendees, target.value)
    return hierarchyOf(locationid || locations[0])
  }

  function getAllowUserDirections() {
    const { profile, KEYS } = useUserProfileStore()
    return Boolean(profile.getValue(KEYS.mobileShowDirectionsBetweenRes))
  }

  function doShowDirections(reservation?: ReservationOccurrence) {
    if (!reservation?.locations.length || !getAllowUserDirections()) return false
    const user = { id: target.value }
    if (isAttendingSpeceficLocation(reservation, user)) return true
    if (isAttendeeRemote(reservation, user)) return false
    if (reservation.locations.length === 1) return true
    const buildings = buildingsOf(reservation)
    return day.some(
      (other) =>
        isTargetUserIsHostOrAttendee(other.attendees, user.id) &&
        buildingsOf(other).some((id) => buildings.includes(id)),
    )
  }

  function buildingsOf({ locations }: ReservationOccurrence) {
    return locations.flatMap((id) => hierarchyOf(id).building?.id ?? [])
  }

  function getDirections(previous: ReservationOccurrence, reservation: ReservationOccurrence) {
    const former = day[0]?.id === reservation.id ? null : getLocationHierarchy(previous)
    return directionsTo(getLocationHierarchy(reservation), former, useIntlStore().t)
  }

  const hostedPermanently = computed(() =>
    day.filter(
      ({ attendees, reservationtype }) =>
        reservationtype & RESERVATION_TYPE_FLAGS.PERMANENT &&
        isTargetUserHost(attendees, target.value),
    ),
  )

  return {
    selectedDate,
    isCurrentDate,
    /** The day whose reservations are listed: the selected one as soon as they are here. */
    shownDate: computed(() => shownDate.value),
    isLoading: computed(() => isLoading.value),
    openedReservation: computed(() => openedReservation.value),
    /** Days per load. */
    range: computed(() => 1),
    reservationLocationIds,
    isAttendingOpenedReservationRemotely: computed(() =>
      isAttendeeRemote(openedReservation.value, { id: target.value }),
    ),
    hasNoReservation: computed(() => !day.length),
    permanentReservationsCount: computed(() => hostedPermanently.value.length),

    setOpenedReservation,
    loadReservationOccurrences,
    readAhead,
    loadAhead,
    getAllReservations: () => day,
    getReservationById,
    getPrevReservation,
    fetchPermanentReservations: () => hostedPermanently.value,

    isTargetUserIsHostOrAttendee,
    isTargetUserHost,
    isTargetUserIsAttendee,
    hasTargetUserDeclined,
    ...daySections({
      get selectedDate() {
        return selectedDate.value
      },
      reservations: day,
      todaysReservations: today,
      get answer() {
        return answers.value
      },
    }),

    placesRead,
    getCachedLocationInfo,
    getLocationHierarchy,
    getAllowUserDirections,
    doShowDirections,
    getDirections,
  }
})

/** A reservation's key in a list. The id alone won't do: two dates of a series may touch one day. */
export function listKey({ id, utcoccurrencedate }: ReservationOccurrence) {
  return `${id} ${utcoccurrencedate?.getTime()}`
}
