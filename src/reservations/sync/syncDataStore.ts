import { defineStore } from 'pinia'
import { computed, onScopeDispose, shallowRef } from 'vue'
import { createActor, fromPromise } from 'xstate'
import type { WallClock } from '@/core/dates/clocks'
import { convertASPNETtoDate } from '@/core/dates/dates'
import { listenMobilePullData } from '@/core/endpoints/pulls'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useIntlStore } from '@/session/intlStore'
import { useServerClockStore } from '@/session/serverClockStore'
import { useOperationHandlerStore } from '@/ui/operations/operationHandlerStore'
import { useHeaderDateManagerStore } from '../day/headerDateManagerStore'
import { pullRange } from './pullRange'
import { syncDataMachine } from './syncDataMachine'
import { useUserstatusStore } from '@/people/userstatusStore'

/** Hears within seconds of what colleagues change, as long as a page wants to know. */
export const useSyncDataStore = defineStore('sync-data', () => {
  const reservationsUpdated = shallowRef<WallClock>()
  /** For pages that show more than the selected day. */
  const lastDay = shallowRef<WallClock>()
  /** Pages that want to know. One may arrive before the last one has left. */
  let owners = 0

  const statechart = createActor(
    syncDataMachine.provide({
      actors: {
        loadSyncData: fromPromise(({ input: { transDate } }) =>
          listenMobilePullData({
            fromdate: transDate,
            range: pullRange(transDate, lastDayOnScreen()),
          }),
        ),
        syncUserData: fromPromise(() => useSettingsStore().reloadAndSetUserSettings()),
        syncLocationData: fromPromise(async () => console.log('syncingLocationData...')),
      },
      guards: {
        // Phones also take the network away from what is in the background.
        isCutOff: () => !navigator.onLine || document.hidden,
      },
      actions: {
        syncAgendaTimer: ({ context }, { answer: { serverTime, user, reservations } }) => {
          const time = convertASPNETtoDate(serverTime)
          useServerClockStore().setTimerNow(time)
          if (user) useUserstatusStore().resetCache()
          if (context.accelerator || reservations) reservationsUpdated.value = time
        },
        notifyLoadSyncDataHasFailed: ({ context }) => {
          const { t } = useIntlStore()
          useOperationHandlerStore().failOperation({
            title: t('mobile.sync-data-failed'),
            errorObj: context.error,
            buttons: [
              {
                typeStyle: 'default',
                buttonText: t('common.retry'),
                action: () => statechart.send({ type: 'RETRY' }),
              },
              {
                typeStyle: 'default',
                buttonText: t('common.cancel'),
                action: () => statechart.send({ type: 'DEACTIVATE_SYNC' }),
              },
            ],
          })
        },
      },
    }),
    { input: { transDate: `/Date(${Date.now()})/` } },
  )
  const state = shallowRef(statechart.getSnapshot())
  statechart.subscribe((next) => (state.value = next))
  statechart.start()
  onScopeDispose(() => statechart.stop())

  function lastDayOnScreen() {
    return lastDay.value ?? useHeaderDateManagerStore().selectedDate
  }

  function activateDataSync() {
    owners++
    statechart.send({ type: 'ACTIVATE_SYNC' })
  }

  function deactivateDataSync() {
    owners = Math.max(0, owners - 1)
    if (!owners) statechart.send({ type: 'DEACTIVATE_SYNC' })
  }

  function syncNow() {
    // Somebody may have given up the pulls after a failure.
    if (owners) statechart.send({ type: 'ACTIVATE_SYNC' })
    statechart.send({ type: 'PENDING_RESERVATION_CHANGE' })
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
    state: computed(() => state.value),
    ctx: computed(() => state.value.context),
  }
})
