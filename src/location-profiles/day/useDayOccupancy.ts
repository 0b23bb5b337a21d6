/*
 * Loads when a place is taken on a day and, alongside, the reservations behind it. `day` gives the
 * range for both requests, and a change of place or range starts `load` again. Both results carry
 * the number of their load, so that only the latest one counts. `busyTimes` then joins them by
 * reservation id, and works with the holds alone if the reservations are late or fail.
 */
import { computed, ref, shallowRef, watch } from 'vue'
import { addDays, startOfDay } from '@/core/dates/calendar'
import type { Instant } from '@/core/dates/clocks'
import {
  convertASPNETtoDate,
  convertDateToASPNET,
  toServerIsoString,
  toZoneWallClock,
  zonedWallClockToUtc,
} from '@/core/dates/dates'
import { getLocationsAvailability } from '@/core/endpoints/placeSearch'
import { loadReservationOccurrences } from '@/core/endpoints/reservations'
import type { LocationAvailability } from '@/core/records/places/locationSearch'
import type { ReservationOccurrence } from '@/core/records/reservations/reservation'
import { delegateAuthHeader } from '@/core/server/transport'
import { isEqualAsText } from '@/core/text/isEqualAsText'
import { useSettingsStore } from '@/organisation/settingsStore'
import type { WorkingTime } from './workingTime'

const DAY = 86_400_000

/** From the start of preparations to the end of the clean-up. */
export interface BusyTime {
  start: Instant
  end: Instant
  /** Undefined while loading, or if the user may not see it. */
  reservation?: ReservationOccurrence
}

/** When a place is taken on a day, and by whom. */
export function useDayOccupancy(
  props: Readonly<{
    locationId: number
    date: Instant
    placeZone: string
    workingTime: WorkingTime
  }>,
) {
  const state = ref<'loading' | 'loaded' | 'failed'>('loading')
  const taken = shallowRef<LocationAvailability[]>([])
  const reservations = shallowRef<ReservationOccurrence[]>([])
  let latest = 0

  /** The day in the place's time zone, extended to cover working hours that cross midnight. */
  const day = computed(() => {
    const { date, placeZone: zone, workingTime } = props
    // Midnight is found on the place's wall clock and then converted back: in Asia/Kolkata the day
    // starts at 18:30 UTC on the day before.
    const midnight = startOfDay(toZoneWallClock(date, zone))
    const from = Math.min(
      zonedWallClockToUtc(midnight, zone).getTime(),
      workingTime.start.getTime(),
    )
    // The day is added on the wall clock before converting, so a day on which the clocks change
    // gets its 23 or 25 hours.
    const to = Math.max(
      zonedWallClockToUtc(addDays(midnight, 1), zone).getTime(),
      workingTime.end.getTime(),
    )
    return { start: new Date(from), end: new Date(to) }
  })

  async function load() {
    // Each call takes a new number; an answer whose number is no longer `latest` belongs to a
    // former place or day and is dropped.
    const mine = ++latest
    state.value = 'loading'
    reservations.value = []
    // Not awaited: the busy times shouldn't wait for details, and the function catches its own
    // request errors.
    void readReservations(mine)
    try {
      const { start, end } = day.value
      const rows = await getLocationsAvailability(
        [props.locationId],
        convertDateToASPNET(start, true),
        convertDateToASPNET(end, true),
        'UTC',
      )
      if (mine !== latest) return
      taken.value = rows
      state.value = 'loaded'
    } catch (error) {
      console.error(error)
      // A superseded request that fails must not mark the newer load as failed.
      if (mine === latest) state.value = 'failed'
    }
  }

  /** The reservations only add details such as the host; the busy times show without them. */
  async function readReservations(mine: number) {
    // The range is sent in whole days, rounded up. A span of 25 hours asks for 2, since 1 would
    // miss its last hour.
    const { start, end } = day.value
    try {
      const found = await loadReservationOccurrences(
        {
          locationids: [props.locationId],
          range: Math.ceil((end.getTime() - start.getTime()) / DAY),
          maxperday: 0,
          limitoverlaps: false,
          showonlymyreservations: false,
          date: toServerIsoString(start),
        },
        delegateAuthHeader(),
        useSettingsStore().fields,
      )
      if (mine === latest) reservations.value = found
    } catch (error) {
      console.error(error)
    }
  }

  // Joined to text, the key is compared by value. Another `date` within the same day gives the
  // same key and loads nothing; an array would be a new value each time.
  watch(() => [props.locationId, day.value.start.getTime(), day.value.end.getTime()].join(), load, {
    immediate: true,
  })

  const busyTimes = computed(() =>
    taken.value.map(({ reservationid, occurrenceprepstart, occurrencecleanupend }): BusyTime => {
      const start = convertASPNETtoDate(occurrenceprepstart, true)
      const end = convertASPNETtoDate(occurrencecleanupend, true)
      // Several occurrences of a series can match one id, so the one that overlaps the hold is
      // preferred. If none does, the first match still supplies the details; without a match
      // `reservation` stays undefined.
      const dates = reservations.value.filter(({ id }) => isEqualAsText(id, reservationid))
      // Two occurrences of an overnight series can touch the same day.
      const isThen = ({ utcstartdate, utcenddate }: ReservationOccurrence) =>
        !!utcstartdate && !!utcenddate && utcstartdate < end && utcenddate > start
      return { start, end, reservation: dates.find(isThen) ?? dates[0] }
    }),
  )

  return { state, day, busyTimes, load }
}
