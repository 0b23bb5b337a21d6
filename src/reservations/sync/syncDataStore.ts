import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import type { WallClock } from '@/core/dates/clocks'
import { listenMobilePullData } from '@/core/endpoints/pulls'
import { useHeaderDateManagerStore } from '../day/headerDateManagerStore'
import { followChanges } from './followChanges'
import { pullRange } from './pullRange'

/** Hears within seconds of what colleagues change, as long as a page wants to know. */
export const useSyncDataStore = defineStore('sync-data', () => {
  const reservationsUpdated = shallowRef<WallClock>()
  /** For pages that show more than the selected day. */
  const lastDay = shallowRef<WallClock>()
  /** Pages that want to know. One may arrive before the last one has left. */
  let owners = 0

  const changes = followChanges({
    load: (fromdate) =>
      listenMobilePullData({ fromdate, range: pullRange(fromdate, lastDayOnScreen()) }),
    onAnswer: ({ time, reservations }) => {
      if (reservations) reservationsUpdated.value = time
    },
    // The start page itself may have read the first day.
    since: Math.floor(performance.timeOrigin),
  })

  function lastDayOnScreen() {
    return lastDay.value ?? useHeaderDateManagerStore().selectedDate
  }

  function activateDataSync() {
    owners++
    changes.start()
  }

  function deactivateDataSync() {
    owners = Math.max(0, owners - 1)
    if (!owners) changes.stop()
  }

  function syncNow() {
    // Somebody may have given up the pulls after a failure.
    if (owners) changes.start()
    changes.askNow()
  }

  return {
    activateDataSync,
    deactivateDataSync,
    followUntil: (date?: WallClock) => {
      lastDay.value = date
    },
    /** Asks at once, after a change of one's own. */
    syncNow,
    /** When the server last told of changed reservations: a reason to read them again. */
    reservationsUpdated: computed(() => reservationsUpdated.value),
    state: computed(() => changes.state.value),
    ctx: computed(() => changes.state.value.context),
  }
})
