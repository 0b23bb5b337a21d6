import { useLocationFiltersStore } from '@/places/locationFiltersStore'
import { useFeatureFlagsStore } from '@/session/featureFlagsStore'

/** Lets in whoever the organisation has the scheduler for. */
export function enterScheduler() {
  if (!useFeatureFlagsStore().isSchedulerEnabled) return { name: 'authenticated.agenda' }
  // Stored choices of groups get the places that were added since, which nobody need wait for.
  useLocationFiltersStore().checkAndExpandLocationHierarchy().catch(console.error)
  return true
}
