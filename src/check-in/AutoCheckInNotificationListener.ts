/*
 * Listens for taps on notifications while the feature is on and the person hasn't opted out, and
 * turns a suitable tap into a route change.
 */
import { defineComponent, onWatcherCleanup, watchEffect } from 'vue'
import { MIN_DATE } from '@/core/codes'
import { go } from '@/core/navigation'
import { useFeatureFlagsStore } from '@/session/featureFlagsStore'
import { useNotificationsStore } from './notificationsStore'
import { onPushAction, type PushAction } from './phoneShell'

/** Opens the reservation when a check-in notification is tapped. Renders nothing. */
export default defineComponent(() => {
  const flags = useFeatureFlagsStore()
  const notifications = useNotificationsStore()

  watchEffect(() => {
    if (!flags.isAutoCheckInEnabled || notifications.auto_checkin_optout) return
    const listening = onPushAction(open)
    listening.catch(console.error)
    // Runs when the flag or the opt-out changes, or on unmount. The listener arrives by promise,
    // so its removal has to wait for that.
    onWatcherCleanup(() => {
      listening.then((listener) => listener.remove()).catch(console.error)
    })
  })

  return () => null
})

function open({ actionId, notification: { data } }: PushAction) {
  if (actionId !== 'tap' || data?.notificationtype !== 'Foreground') return
  // Route parameters are text: id 7 without a date becomes "7" and `MIN_DATE`.
  const params = {
    reservationid: String(data.reservationid),
    occurrencedate: String(data.occurrencedate || MIN_DATE),
  }
  go({ name: 'authenticated.reservation-summary', params }).catch(console.error)
}
