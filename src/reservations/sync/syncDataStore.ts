import { defineStore } from 'pinia'
import { computed, shallowRef } from 'vue'
import type { WallClock } from '@/core/dates/clocks'
import { listenMobilePullData } from '@/core/endpoints/pulls'
import { useHeaderDateManagerStore } from '../day/headerDateManagerStore'
import { followChanges } from './followChanges'
import { pullRange } from './pullRange'

/** Polls for other people's changes while at least one page has activated it. */
export const useSyncDataStore = defineStore('sync-data', () => {
  const reservationsUpdated = shallowRef<WallClock>()
  /** For pages that show more than the selected day. */
  const lastDay = shallowRef<WallClock>()
  /** The number of pages using the sync. A new page may mount before the old one unmounts. */
  let owners = 0

  const changes = followChanges({
    load: (fromdate) =>
      listenMobilePullData({ fromdate, range: pullRange(fromdate, lastDayOnScreen()) }),
    onAnswer: ({ time, reservations }) => {
      if (reservations) reservationsUpdated.value = time
    },
    // From page load, since `index.html` may already have fetched the first day.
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
    // Restart, in case the user cancelled the polling after a failure.
    if (owners) changes.start()
    changes.askNow()
  }

  return {
    activateDataSync,
    deactivateDataSync,
    followUntil: (date?: WallClock) => {
      lastDay.value = date
    },
    /** Polls at once. Call after the user's own change. */
    syncNow,
    /** When the server last reported changed reservations. Watch it to reload them. */
    reservationsUpdated: computed(() => reservationsUpdated.value),
    state: computed(() => changes.state.value),
    ctx: computed(() => changes.state.value.context),
  }
})
