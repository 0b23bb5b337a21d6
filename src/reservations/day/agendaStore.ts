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
  /** Today's reservations; only updated while another day is selected. */
  const today: ReservationOccurrence[] = reactive([])
  const shownDate = shallowRef<WallClock>()
  const openedReservation = shallowRef(new ReservationOccurrence())
  const isLoading = shallowRef(false)
  /** The request started by `readAhead`; the next load uses it if day and user match. */
  let ahead:
    { date: WallClock; person?: number; reservations: Promise<ReservationOccurrence[]> } | undefined
  /** The load started by `loadAhead`; the page's first load reuses it if day and user match. */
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

  // Clear the lists when the target user changes, so that the previous user's aren't shown.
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
   * Loads the selected day, then today if that is another day. The records' times are in the
   * device's zone, though `timezone` names their own: to edit one, load it separately first.
   */
  async function loadReservationOccurrences() {
    const begun = first
    first = undefined
    const isWanted =
      begun && isSameDate(begun.date, selectedDate.value) && begun.person === target.value
    return isWanted ? begun.load : load()
  }

  /** Starts the first load before the page mounts, so that its first frame can show the day. */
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

  /** Prefetches a day that is about to be shown. */
  function readAhead(date = selectedDate.value) {
    const reservations = readOwnDay(date)
    reservations.catch(() => {})
    // At start-up the target user isn't loaded yet.
    ahead = { date, person: target.value ?? useAuthkitStore().userid, reservations }
  }

  async function readDay(date: WallClock) {
    const asked = ahead
    ahead = undefined
    const isWanted = asked && isSameDate(asked.date, date) && asked.person === target.value
    return isWanted ? asked.reservations.catch(() => readOwnDay(date)) : readOwnDay(date)
  }

  /** Merges into the existing objects, so that only changed reservations re-render. */
  async function merge(
    list: ReservationOccurrence[],
    fresh: readonly ReservationOccurrence[],
    isStale: () => boolean,
  ) {
    const former = new Map(toRaw(list).map((reservation) => [listKey(reservation), reservation]))
    const merged = await inSlices(fresh, (reservation) => {
      // Don't overwrite a newer response that has started merging.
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

  /** Ids of the places that have loaded, with their parents, or failed to. */
  const placesRead = shallowReactive(new Set<number>())

  /** Loads the day's places: pages show their names, and their types identify personal desks. */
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

  /** Empty if the place isn't loaded yet. */
  function hierarchyOf(locationid: number | undefined) {
    const place = locationid && getCachedLocationInfo(locationid)
    if (!place) return {}
    const above = (place.pids ?? []).flatMap((id) => getCachedLocationInfo(id) ?? [])
    return hierarchyAmong({ locationid }, [place, ...above])
  }

  /** The zone, floor and building of the target user's chosen place, else of the first one. */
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

/** A reservation's list key. The id alone won't do: two dates of a series may touch one day. */
export function listKey({ id, utcoccurrencedate }: ReservationOccurrence) {
  return `${id} ${utcoccurrencedate?.getTime()}`
}
