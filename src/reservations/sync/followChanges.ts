import { createActor, fromPromise } from 'xstate'
import type { WallClock } from '@/core/dates/clocks'
import { convertASPNETtoDate } from '@/core/dates/dates'
import type { PulledChanges } from '@/core/endpoints/pulls'
import { useChart } from '@/core/useChart'
import { useSettingsStore } from '@/organisation/settingsStore'
import { useUserstatusStore } from '@/people/userstatusStore'
import { useIntlStore } from '@/session/intlStore'
import { useServerClockStore } from '@/session/serverClockStore'
import { useOperationHandlerStore } from '@/ui/operations/operationHandlerStore'
import { syncDataMachine } from './syncDataMachine'

interface ToldChanges extends Pick<PulledChanges, 'user' | 'location' | 'reservations'> {
  /** The server's clock. */
  time: WallClock
}

/**
 * Polls the server for changes every few seconds, from `start` until `stop` or until the calling
 * component or store is disposed. Updates the server clock and the user's settings and status
 * itself; everything else is up to `onAnswer`.
 */
export function followChanges({
  load,
  onAnswer,
  since = Date.now(),
}: {
  /** `fromdate` is the timestamp of the last response. */
  load: (fromdate: string) => Promise<PulledChanges>
  /** Reservations count as changed in the first answer after `askNow`, whatever it says. */
  onAnswer: (changes: ToldChanges) => void
  /** When the caller's data was loaded, in epoch milliseconds. The first poll starts there. */
  since?: number
}) {
  const statechart = createActor(
    syncDataMachine.provide({
      actors: {
        loadSyncData: fromPromise(({ input: { transDate } }) => load(transDate)),
        syncUserData: fromPromise(() => useSettingsStore().reloadAndSetUserSettings()),
        syncLocationData: fromPromise(async () => console.log('syncingLocationData...')),
      },
      guards: {
        // Phones may also cut off the network while the app is in the background.
        isCutOff: () => !navigator.onLine || document.hidden,
      },
      actions: {
        syncAgendaTimer: (
          { context },
          { answer: { serverTime, user, location, reservations } },
        ) => {
          const time = convertASPNETtoDate(serverTime)
          useServerClockStore().setTimerNow(time)
          if (user) useUserstatusStore().resetCache()
          onAnswer({ time, user, location, reservations: context.accelerator || reservations })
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
              { typeStyle: 'default', buttonText: t('common.cancel'), action: stop },
            ],
          })
        },
      },
    }),
    { input: { transDate: `/Date(${since})/` } },
  )
  const state = useChart(statechart)
  statechart.start()

  const start = () => statechart.send({ type: 'ACTIVATE_SYNC' })
  const stop = () => statechart.send({ type: 'DEACTIVATE_SYNC' })

  return {
    start,
    stop,
    /** Polls at once. Call after the user's own change. */
    askNow: () => statechart.send({ type: 'PENDING_RESERVATION_CHANGE' }),
    state,
  }
}
