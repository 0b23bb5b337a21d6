import { onUnmounted } from 'vue'
import { useRouter } from 'vue-router'
import { APP_ID } from '@/core/codes'
import { onPageEvent } from '@/core/onPageEvent'
import { APP_VERSION } from '@/core/server/transport'
import { useAuthkitStore } from '@/session/sign-in/authkitStore'
import { useFeatureFlagsStore } from '@/session/featureFlagsStore'
import type { useTrackerStore } from '@/session/trackerStore'

type Tracker = ReturnType<typeof useTrackerStore>

/** Counts the visited pages as long as the layout around them is there, where the organisation wants it. */
export function useUsageTracking() {
  if (!useFeatureFlagsStore().isTrackingEnabled) return
  const authkit = useAuthkitStore()
  const { afterEach, currentRoute } = useRouter()
  // What only counts comes after what people wait for, and one step after the other.
  let last = new Promise<void>((resolve) => setTimeout(resolve, 1000))

  function then(step: (tracker: Tracker) => Promise<void>) {
    last = last
      .then(async () => step((await import('@/session/trackerStore')).useTrackerStore()))
      .catch((error) => console.warn('This visit is not counted', error))
  }

  function start() {
    // Read now: whoever signs out at once is somebody else by the time this is counted.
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

  // Phones keep a page for days; each time that somebody takes it up again is a session.
  onPageEvent(document, 'visibilitychange', () => {
    if (!authkit.isWeb && document.visibilityState === 'visible' && authkit.token) start()
  })
  // Leaving the page has ended the session, but the way back may find the page as it was.
  onPageEvent(window, 'pageshow', ({ persisted }) => {
    if (persisted && authkit.token) start()
  })
}
