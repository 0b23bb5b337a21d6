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
  /** The time zone in which the day begins and ends. */
  zone: () => string
  /** The rooms linked to a place: its parts, or the combined rooms that it is part of. */
  joined: (place: number) => readonly number[]
}

/** The day's reservations, loaded per place on demand, with each place's loading state. */
export function useDay({ day, zone, joined }: Source) {
  const reservations = shallowRef<ReservationOccurrence[]>(reactive([]))
  const states = shallowReactive(new Map<number, PlaceState>())
  /** Loaded places whose last read has failed. */
  const outdated = shallowReactive(new Set<number>())
  /** Replaced when the day changes, so that late answers for the previous day are ignored. */
  let reading = startReading()

  function startReading() {
    return {
      /** The latest request per place. Answers to older ones are ignored. */
      newest: new Map<number, symbol>(),
      running: 0,
      /** A reload is due: the server reported a change, or the last read failed. */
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
        // Keep showing the old data until a read succeeds.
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

  /** Replaces the reservations of these places with the fresh ones. */
  function take(fresh: readonly ReservationOccurrence[], places: readonly number[]) {
    // Linked rooms that are loaded have their own request, which may be newer than this one.
    const others = places.flatMap(joined).filter((place) => states.get(place) !== 'ready')
    const covered = new Set([...places, ...others])
    const isCovered = ({ locations }: ReservationOccurrence) =>
      locations.some((place) => covered.has(place))
    const kept = reservations.value.filter((reservation) => !isCovered(reservation))
    updateTrackedReservationsArray(reservations.value, [...kept, ...fresh.filter(isCovered)])
  }

  /** Reloads the loaded places if a reload is due and no request is running. */
  function catchUp() {
    if (!reading.hasNews || reading.running) return
    reading.hasNews = false
    void load(placesThat((state) => state === 'ready'))
  }

  /** Shows a saved reservation immediately, then reloads. */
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

  /** After the user's own change. Running requests may predate it, so a new one supersedes them. */
  function reload() {
    reading.hasNews = false
    void load(placesThat((state) => state !== 'failed'))
  }

  function forget() {
    reading = startReading()
    states.clear()
    outdated.clear()
    // A new array, so that nothing of the previous day is merged into it.
    reservations.value = reactive([])
  }
  watch([() => startOfDay(day()).getTime(), zone], forget, { flush: 'sync' })
  onScopeDispose(forget)

  return proxyRefs({
    reservations,
    stateOf: (place: number): PlaceState => states.get(place) ?? 'loading',
    isOutdated: computed(() => outdated.size > 0),
    /** The requested places and their linked rooms. */
    places: () => withJoined([...states.keys()]),
    /** Loads those of the places that haven't been requested yet. */
    want: (places: readonly number[]) => load(places.filter((place) => !states.has(place))),
    /** Retries all failed and outdated places, since they usually fail together. */
    retry: () => load(placesThat((state, place) => state === 'failed' || outdated.has(place))),
    /** Reloads all loaded places once the running requests have ended. */
    refresh,
    reload,
    catchUp,
    put,
    drop,
  })
}
