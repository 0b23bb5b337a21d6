import { useLocationFiltersStore } from '@/places/locationFiltersStore'
import { useFeatureFlagsStore } from '@/session/featureFlagsStore'

/** Route guard: redirects to the agenda unless the scheduler's feature flag admits the user. */
export function enterScheduler() {
  if (!useFeatureFlagsStore().isSchedulerEnabled) return { name: 'authenticated.agenda' }
  // In the background, add newly created places to stored filters that select their group.
  useLocationFiltersStore().checkAndExpandLocationHierarchy().catch(console.error)
  return true
}
