import { useDocumentVisibility, useIntervalFn } from '@vueuse/core'
import { computed, onMounted, proxyRefs, ref, shallowRef, watch } from 'vue'
import { startOfDay } from '@/core/dates/calendar'
import type { WallClock } from '@/core/dates/clocks'
import { convertDateToASPNET, toZoneWallClock } from '@/core/dates/dates'
import { listenSchedulerPullData } from '@/core/endpoints/pulls'
import { createGuid } from '@/core/text/createGuid'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useUserstatusStore } from '@/people/userstatusStore'
import { followChanges } from '@/reservations/sync/followChanges'
import { useServerClockStore } from '@/session/serverClockStore'
import { dayClock } from './grid/dayClock'
import { openHours } from './grid/openHours'
import { useSearch } from './search/useSearch'
import { useDay } from './useDay'
import { useDisplay } from './useDisplay'
import { usePlaces } from './usePlaces'
import { useSidePanel } from './useSidePanel'

export type Scheduler = ReturnType<typeof useScheduler>

/** Milliseconds between polls for changes. */
const FREQUENCY = 3000
/** The poll may report only the device's today, so other days are reloaded at this interval (ms). */
const OTHER_DAY_EVERY = 60_000

/** The scheduler page's state: day, places, search, display settings and side panel. */
export function useScheduler() {
  const display = useDisplay()
  const clock = useServerClockStore()
  const today = computed(() => startOfDay(toZoneWallClock(clock.utcminute, display.zone)).getTime())
  const selectedDate = shallowRef<WallClock>(new Date(today.value))
  // At midnight, a page that shows today moves on to the new day.
  watch(today, (next, former) => {
    if (selectedDate.value.getTime() === former) selectedDate.value = new Date(next)
  })

  const day = useDay({
    day: () => selectedDate.value,
    zone: () => display.zone,
    joined: (place) => places.joined(place),
  })
  const side = useSidePanel(() => day.reservations)
  if (side.resumedAt) selectedDate.value = startOfDay(toZoneWallClock(side.resumedAt, display.zone))
  const places = usePlaces(() => side.reservation)

  const search = useSearch(
    places,
    () => selectedDate.value,
    () => display.zone,
  )

  const visible = shallowRef<readonly number[]>([])
  watch([visible, selectedDate, () => display.zone], () => day.want(visible.value))

  /** Incremented on each change, so that the open summary reloads. */
  const news = ref(0)
  const uid = createGuid()
  const changes = followChanges({
    load: (fromdate) =>
      listenSchedulerPullData({
        fromdate,
        range: 1,
        frequency: FREQUENCY,
        uid,
        date: convertDateToASPNET(clock.now),
        locationids: day.places().length ? day.places() : [0],
      }),
    onAnswer({ reservations, location }) {
      if (reservations) {
        news.value++
        day.refresh()
      } else day.catchUp()
      if (location) void places.reload()
    },
  })
  onMounted(changes.start)

  const visibility = useDocumentVisibility()
  useIntervalFn(() => {
    if (visibility.value !== 'visible') return
    // Restart polling, in case the user dismissed its failure dialog.
    changes.start()
    void day.retry()
    if (selectedDate.value.getTime() !== clock.today_r_24h.getTime()) day.refresh()
  }, OTHER_DAY_EVERY)

  // Preload the work status, which decides whether a new reservation's host attends in person.
  watch(
    selectedDate,
    (date) => useUserstatusStore().getUserStatus(date, date).catch(console.error),
    { immediate: true },
  )

  /** The hours that are shown, in minutes. */
  const hours = computed((): readonly [number, number] => {
    if (!display.hidesClosedHours) return [0, 1440]
    const { startofday, endofday, tz_map } = useSettingsStore()
    return openHours(places.columns, {
      day: selectedDate.value,
      clock: dayClock(selectedDate.value, display.zone),
      startofday,
      endofday,
      zoneOf: (code) => tz_map[code ?? ''] ?? display.zone,
    })
  })

  return proxyRefs({
    display,
    selectedDate,
    goTo: (date: WallClock) => (selectedDate.value = startOfDay(date)),
    day,
    side,
    places,
    search,
    visible,
    hours,
    news,
    /** Polls immediately, after the user's own change. */
    askNow: changes.askNow,
  })
}
