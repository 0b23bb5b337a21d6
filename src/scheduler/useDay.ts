import {
  computed,
  onScopeDispose,
  proxyRefs,
  reactive,
  shallowReactive,
  shallowRef,
  watch,
} from 'vue'
import { startOfDay } from '@/core/dates/calendar'
import type { WallClock } from '@/core/dates/clocks'
import { toServerIsoString } from '@/core/dates/dates'
import { loadReservationOccurrences } from '@/core/endpoints/reservations'
import { copyReservation } from '@/core/records/reservations/copyReservation'
import { updateTrackedReservationsArray } from '@/core/records/reservations/mergeReservations'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { delegateAuthHeader } from '@/core/server/transport'
import { useSettingsStore } from '@/organisation/settingsStore'
import { reservationKey } from './grid/reservationBlocks'

export type PlaceState = 'loading' | 'ready' | 'failed'

interface Source {
  day: () => WallClock
  /** By whose clock the day begins and ends. */
  zone: () => string
  /** Rooms that can't be used at the same time: those that a place is made of, or part of. */
  joined: (place: number) => readonly number[]
}

/** What is booked on one day, as far as it was asked for, and of which places that is known. */
export function useDay({ day, zone, joined }: Source) {
  const reservations = shallowRef<ReservationOccurrence[]>(reactive([]))
  const states = shallowReactive(new Map<number, PlaceState>())
  /** Loaded places whose last read has failed. */
  const outdated = shallowReactive(new Set<number>())
  /** Another day gets one of its own, so that answers for the former one come to nothing. */
  let reading = startReading()

  function startReading() {
    return {
      /** The newest read of each place: older answers don't count for it. */
      newest: new Map<number, symbol>(),
      running: 0,
      /** Something has changed since the last read began, or that has failed. */
      hasNews: false,
    }
  }

  async function load(places: readonly number[]) {
    if (!places.length) return
    const mine = reading
    const read = Symbol()
    for (const place of places) {
      mine.newest.set(place, read)
      if (states.get(place) !== 'ready') states.set(place, 'loading')
    }
    mine.running++
    let hasFailed = false
    let fresh: ReservationOccurrence[] = []
    try {
      fresh = await readDay(places)
    } catch (error) {
      console.error(error)
      hasFailed = true
    }
    if (mine !== reading) return
    mine.running--
    const answered = places.filter((place) => mine.newest.get(place) === read)
    if (hasFailed) {
      for (const place of answered) {
        // What is known stays until it can be read again.
        if (states.get(place) === 'ready') {
          mine.hasNews = true
          outdated.add(place)
        } else states.set(place, 'failed')
      }
      return
    }
    take(fresh, answered)
    for (const place of answered) {
      states.set(place, 'ready')
      outdated.delete(place)
    }
    catchUp()
  }

  const withJoined = (places: readonly number[]) => [
    ...new Set(places.flatMap((place) => [place, ...joined(place)])),
  ]
  const placesThat = (fits: (state: PlaceState, place: number) => boolean) =>
    [...states].flatMap(([place, state]) => (fits(state, place) ? place : []))

  function readDay(places: readonly number[]) {
    const request = {
      locationids: withJoined(places),
      range: 1,
      maxperday: 0,
      limitoverlaps: false,
      showonlymyreservations: false,
      includeexternalreservations: true,
      date: toServerIsoString(startOfDay(day())),
    }
    const { fields } = useSettingsStore()
    return loadReservationOccurrences(request, delegateAuthHeader(), fields, zone())
  }

  /** Puts the answer for some places in the stead of what was known of them. */
  function take(fresh: readonly ReservationOccurrence[], places: readonly number[]) {
    // Joined rooms on show are read by themselves, perhaps later than this.
    const others = places.flatMap(joined).filter((place) => states.get(place) !== 'ready')
    const covered = new Set([...places, ...others])
    const isCovered = ({ locations }: ReservationOccurrence) =>
      locations.some((place) => covered.has(place))
    const kept = reservations.value.filter((reservation) => !isCovered(reservation))
    updateTrackedReservationsArray(reservations.value, [...kept, ...fresh.filter(isCovered)])
  }

  /** Reads again what is on show, if there is news of it: one read after the other, however slow. */
  function catchUp() {
    if (!reading.hasNews || reading.running) return
    reading.hasNews = false
    void load(placesThat((state) => state === 'ready'))
  }

  /** Shows at once what was saved here, until it is read again. */
  function put(saved: ReservationOccurrence) {
    const key = reservationKey(saved)
    const others = reservations.value.filter((each) => reservationKey(each) !== key)
    reservations.value.splice(0, Infinity, ...others, copyReservation(saved))
    reload()
  }

  function drop(deleted: ReservationOccurrence) {
    const key = reservationKey(deleted)
    const place = reservations.value.findIndex((each) => reservationKey(each) === key)
    if (place >= 0) reservations.value.splice(place, 1)
    reload()
  }

  function refresh() {
    reading.hasNews = true
    catchUp()
  }

  /** After a change of one's own. Reads under way may predate it, so a new one supersedes them. */
  function reload() {
    reading.hasNews = false
    void load(placesThat((state) => state !== 'failed'))
  }

  function forget() {
    reading = startReading()
    states.clear()
    outdated.clear()
    // A list of its own, so that nothing of the former day is merged into it.
    reservations.value = reactive([])
  }
  watch([() => startOfDay(day()).getTime(), zone], forget, { flush: 'sync' })
  onScopeDispose(forget)

  return proxyRefs({
    reservations,
    stateOf: (place: number): PlaceState => states.get(place) ?? 'loading',
    isOutdated: computed(() => outdated.size > 0),
    /** The places that were asked for, with the rooms that are joined with them. */
    places: () => withJoined([...states.keys()]),
    /** Reads what is still missing of these places. */
    want: (places: readonly number[]) => load(places.filter((place) => !states.has(place))),
    /** They have mostly failed together. */
    retry: () => load(placesThat((state, place) => state === 'failed' || outdated.has(place))),
    /** Something has changed: all of it is read again. */
    refresh,
    reload,
    catchUp,
    put,
    drop,
  })
}
