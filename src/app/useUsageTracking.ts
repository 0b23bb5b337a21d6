import { onUnmounted } from 'vue'
import { useRouter } from 'vue-router'
import { APP_ID } from '@/core/codes'
import { onPageEvent } from '@/core/onPageEvent'
import { APP_VERSION } from '@/core/server/transport'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { useFeatureFlagsStore } from '@/session/featureFlagsStore'
import type { useTrackerStore } from '@/session/trackerStore'

type Tracker = ReturnType<typeof useTrackerStore>

/** Tracks page visits while the signed-in layout is mounted, if the organisation enables it. */
export function useUsageTracking() {
  if (!useFeatureFlagsStore().isTrackingEnabled) return
  const authkit = useAuthkitStore()
  const { afterEach, currentRoute } = useRouter()
  // A queue that runs the tracking calls in order, delayed so as not to slow down the first page.
  let last = new Promise<void>((resolve) => setTimeout(resolve, 1000))

  function then(step: (tracker: Tracker) => Promise<void>) {
    last = last
      .then(async () => step((await import('@/session/trackerStore')).useTrackerStore()))
      .catch((error) => console.warn('This visit is not counted', error))
  }

  function start() {
    // Read now: the user may have signed out by the time the queued call runs.
    const { platform, dbtoken, userid: userId, trackingToken } = authkit
    const who = { platform, dbtoken, userId, trackingToken }
    then(({ startSession }) => startSession({ ...who, app: APP_ID, productVersion: APP_VERSION }))
  }

  function visit(name: unknown) {
    const route = String(name ?? 'unknown')
    if (!route.startsWith('authenticated')) return
    then(({ trackEvent, EVENT_TYPES }) => trackEvent(route, EVENT_TYPES.NAVIGATE))
  }

  start()
  visit(currentRoute.value.name)
  const stopFollowing = afterEach((to, _from, failure) => {
    if (!failure) visit(to.name)
  })
  onUnmounted(() => {
    stopFollowing()
    then(({ endSession }) => endSession())
  })

  // The phone app stays loaded for days; each return to the foreground starts a new session.
  onPageEvent(document, 'visibilitychange', () => {
    if (!authkit.isWeb && document.visibilityState === 'visible' && authkit.isSignedIn) start()
  })
  // Leaving the page ended the session, but the back/forward cache may restore the page.
  onPageEvent(window, 'pageshow', ({ persisted }) => {
    if (persisted && authkit.isSignedIn) start()
  })
}
